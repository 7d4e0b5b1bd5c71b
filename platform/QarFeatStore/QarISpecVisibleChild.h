#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarISpecVisibleChild);

// Optional on a father that shows only some of its children.
class QarISpecVisibleChild : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecVisibleChild)

    virtual HRESULT IsChildHidden(const QarBaseUnknown_var& child, int& hidden) = 0;
};
