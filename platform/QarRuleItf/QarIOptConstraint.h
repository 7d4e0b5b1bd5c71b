#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIOptConstraint);

// A relation that tells an optimiser how far the values are from satisfying a comparison, such as "x <= 10mm".
class QarIOptConstraint : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIOptConstraint)

    enum ConstraintType {
        NoConstraint = 0,
        Equal = 1,
        Greater = 2,
        GreaterOrEqual = 3,
        Less = 4,
        LessOrEqual = 5,
        Different = 6
    };

    // Equal without expression.
    virtual ConstraintType GetConstraintType() = 0;
    virtual int IsRespected() = 0;
    // How far the comparison is from being satisfied; never negative.
    virtual double GetDistance() = 0;
    virtual QarIZebParm_var GetDistanceParameter() = 0;
    virtual double GetLHSValue() = 0;
    virtual double GetBound() = 0;
    // The distance that still counts as satisfied; 0 by default.
    virtual void SetPrecision(double precision) = 0;
    virtual double GetPrecision() = 0;
    // 0 by default.
    virtual void SetPriority(const unsigned int& priority) = 0;
    virtual unsigned int GetPriority() = 0;
    // 1 by default.
    virtual void SetWeight(double weight) = 0;
    virtual double GetWeight() = 0;
    // The quantity that both sides measure.
    virtual QarIZebMagnitude_var GetMagnitude() = 0;
};
