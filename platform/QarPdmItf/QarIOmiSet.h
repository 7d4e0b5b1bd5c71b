#pragma once

#include "QarIOmiCluster.h"

QAR_INTERFACE(QarIOmiSet);

// The set of objects with which data management keeps an object. Answered by the object itself.
class QarIOmiSet : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIOmiSet)

    // Asked for the factories of the set. With one reference for the caller.
    virtual HRESULT GetAccess(QarBaseUnknown*& object) = 0;
    // With one reference for the caller, or null.
    virtual QarIOmiCluster* GetCluster() = 0;
};
