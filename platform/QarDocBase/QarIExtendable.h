#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIExtendable);

// Optional on products: what other products of the suite have added to one.
class QarIExtendable : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIExtendable)

    // 0 when it has it.
    virtual HRESULT HasExtension(const char* extension, const char* name) = 0;
};
