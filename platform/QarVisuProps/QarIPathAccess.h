#pragma once

#include "QarPathElement.h"

QAR_INTERFACE(QarIPathAccess);

// An object that knows its own path.
class QarIPathAccess : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIPathAccess)

    // With one reference for the caller, or null.
    virtual QarPathElement* GetPath() = 0;
};
