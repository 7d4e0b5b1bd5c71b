#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIOmiClusterPlug);

// Where a cluster is plugged in. QarOmbClusterPublicService asks it.
class QarIOmiClusterPlug : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIOmiClusterPlug)

    virtual HRESULT GetOwner(QarBaseUnknown_var& owner) = 0;
};
