#pragma once

#include "QarKnowledgeInterfaces.h"

// The number of a parameter in the type's own unit.
class QarIParmAsStored : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmAsStored)

    virtual void ValuateStored(double value) = 0;
    virtual double ValueStored() const = 0;
};
