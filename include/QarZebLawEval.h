#pragma once

#include "QarIZebLaw.h"
#include "QarIZebParm.h"
#include "QarMathFunctionX.h"

// A law between two points where it may break, as a function that begins at 0.
class QarZebLawEval : public QarMathFunctionX
{
  public:
    QarZebLawEval(const QarIZebLaw_var& law, double start, double end);

    // 0 for a law that is deleted or has no variable or result, and where it fails; the error manager hears why.
    double Eval(double t) override;
    // Near the ends only the values inside count.
    double EvalFirstDeriv(double t) override;
    double EvalSecondDeriv(double t) override;

    QarMathFunctionX* Duplicate() const override { return new QarZebLawEval(law_, start_, end_); }
    QarMathFunctionX* Clone() const override { return Duplicate(); }
    const char* GetClassName() const override { return "QarZebLawEval"; }
    int IsOptionSupported(int option) const override;

  private:
    // Near an end, the step from there to a value inside. 0 where there are values on both sides.
    double StepInside(double t) const;

    QarIZebLaw_var law_;
    QarIZebParm_var in_, result_;
    double start_, end_;
};
