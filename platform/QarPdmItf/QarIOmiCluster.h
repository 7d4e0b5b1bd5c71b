#pragma once

#include "QarIOmiClusterPlug.h"
#include "QarUnicodeString.h"

QAR_INTERFACE(QarIOmiCluster);

// Objects that data management keeps together under a name.
class QarIOmiCluster : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIOmiCluster)

    virtual QarUnicodeString GetName() = 0;
    // With one reference for the caller, or null.
    virtual QarIOmiClusterPlug* GetPlug() = 0;
};
