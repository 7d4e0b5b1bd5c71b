#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarICreateInstance);

// Makes the objects of the late type to which it is bound.
class QarICreateInstance : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarICreateInstance)
    // A new object with one reference for the caller.
    virtual HRESULT CreateInstance(QarBaseUnknown** object) = 0;
};
