#pragma once

#include "QarISpecObject.h"

QAR_INTERFACE(QarISpecVisible);

// Optional on a father that the user doesn't see.
class QarISpecVisible : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecVisible)

    // Stands for the father in names. May be null.
    virtual QarISpecObject_var GetVisibleParent(const QarBaseUnknown_var& object) = 0;
};
