#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIBRepAccess);

// A point, edge or face of a shape that was picked in the viewer.
class QarIBRepAccess : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBRepAccess)

    // 0 point, 1 curve, 2 surface.
    virtual int GetDimension() = 0;
};
