#pragma once

#include "QarPathElement.h"

QAR_INTERFACE(QarIBuildPath);

// An object that builds its path when it is selected or highlighted.
class QarIBuildPath : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBuildPath)

    // The context is the path of an object above this one, as the user reached it, or null. The path comes with one
    // reference; it may be null in spite of success.
    virtual HRESULT BuildAccessPath(QarPathElement* context, QarPathElement*& path) = 0;
};
