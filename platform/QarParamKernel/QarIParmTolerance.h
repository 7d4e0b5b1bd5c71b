#pragma once

#include "QarKnowledgeInterfaces.h"

// Tolerances of a parameter in the type's own unit; 0 until set.
class QarIParmTolerance : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmTolerance)

    virtual void SetMinimumTolerance(double) = 0;
    virtual void SetMaximumTolerance(double) = 0;
    virtual double GetMinimumTolerance() const = 0;
    virtual double GetMaximumTolerance() const = 0;
    virtual int Exist() const = 0;
};
