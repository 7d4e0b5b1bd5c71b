#pragma once

#include "QarCompositeLaw.h"
#include "QarMathFunctionX.h"

QAR_INTERFACE(QarGeoFactory);

// Makes the geometry of a part.
class QarGeoFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarGeoFactory)

    // There is one break point more than pieces. Copies the functions, each of which begins at 0. With one reference
    // for the caller.
    virtual QarCompositeLaw* CreateCompositeLaw(int pieces, const double* breakPoints,
                                                QarMathFunctionX** functions) = 0;
    // Mode 1: what it was made from has changed, or goes.
    virtual void RemoveLaw(QarCompositeLaw* law, int mode) = 0;
};
