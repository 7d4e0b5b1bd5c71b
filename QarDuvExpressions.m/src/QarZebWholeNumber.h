#pragma once

#include "QarZebParm.h"

#include <cmath>

// Where an evaluation keeps a whole number: a result, a local variable or an argument. It holds one of any size, which
// a parameter of type Integer would refuse.
class QarZebWholeNumber : public QarZebParm
{
    QAR_CLASS(QarZebWholeNumber, QarZebParm)
  public:
    using QarZebParm::QarZebParm;

  protected:
    void Take(QarZebInst value) override
    {
        const bool isLarge = value.IsPlainNumber() && !QarZebInst::IsInRange(value.Number());
        if (isLarge)
            Keep(QarZebInst(type_, kind_, std::trunc(value.Number())));
        else
            QarZebParm::Take(value);
    }
};
