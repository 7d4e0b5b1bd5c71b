#pragma once

#include "QarBaseUnknown.h"

QAR_INTERFACE(QarIMechanicalProperties);

// Answered by the features of a mechanical part.
class QarIMechanicalProperties : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIMechanicalProperties)

    // Not 0: the feature takes no part in the shape.
    virtual int IsDeactivated() = 0;
};
