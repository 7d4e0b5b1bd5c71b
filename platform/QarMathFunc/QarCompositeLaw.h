#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarCompositeLaw);

// A function of the geometric modeler that is made of pieces. Null once it is removed from its factory.
class QarCompositeLaw : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarCompositeLaw)

    // Where the pieces begin, and the end of the last. The caller frees the array with delete[].
    virtual void GetBreakPoints(double*& points, int& count) = 0;
};
