/*
 * Gives derivatives to functions that supply Eval, which must also answer 0.0001 either side of t.
 */
#include "QarMathFunctionX.h"

static constexpr double step = 0.0001;

double QarMathFunctionX::EvalFirstDeriv(double t) { return (Eval(t + step) - Eval(t - step)) / (2 * step); }

double QarMathFunctionX::EvalSecondDeriv(double t)
{
    return (Eval(t + step) - 2 * Eval(t) + Eval(t - step)) / (step * step);
}
