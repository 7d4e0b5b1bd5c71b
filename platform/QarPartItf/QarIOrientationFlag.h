#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIOrientationFlag);

// Geometry that was picked with a direction.
class QarIOrientationFlag : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIOrientationFlag)

    // 0: as it is.
    virtual int GetFlag() = 0;
    // Else what stands for it in that direction.
    virtual HRESULT GetOrientedObject(QarBaseUnknown_var& object) = 0;
};
