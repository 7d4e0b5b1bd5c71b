/*
 * Shows one piece of a law as a function of a number counted from the start of the piece. The
 * constructor makes two volatile parameters from the signature of the law; Eval sets the first,
 * runs the law's function on both and reads the second, and the derivatives near the ends are
 * differences of such values.
 */
#include "QarZebLawEval.h"

#include "QarAssertion.h"
#include "QarIParmAsStored.h"
#include "QarIZebArg.h"
#include "QarIZebFunction.h"
#include "QarIZebParmFactory.h"
#include "QarIZebSignature.h"
#include "QarParmDictionary.h"

QarZebLawEval::QarZebLawEval(const QarIZebLaw_var& Law, double start, double end) : law_(Law), start_(start), end_(end)
{
    QAR_ASSERT(Law != NULL_var);
    const QarIZebFunction_var Function = Law->GetFunction();
    QAR_ASSERT(Function != NULL_var);
    const QarIZebSignature_var signature = Function->GetDescription();
    for (const QarIZebArg_var argument : *signature->Prototype()) {
        const bool isResult = argument->GetMode() == QarIZebArg::Out;
        QarIZebParm_var& parameter = isResult ? result_ : in_;
        if (!parameter)
            parameter =
                QarParmDictionary::GetVolatileFactory()->CreateParm(argument->Type(), isResult ? "result" : "in");
    }
}

double QarZebLawEval::Eval(double t)
{
    if (!in_ || !result_ || law_->IsNull()) return 0;
    in_->Valuate(start_ + t);
    // Otherwise a run that sets nothing would give the result of the previous call.
    result_->Unset();
    QarListValQarBaseUnknown_var arguments = {in_, result_};
    law_->GetFunction()->Run(&arguments, NULL_var, nullptr);
    return QarIParmAsStored_var(result_)->ValueStored();
}

// Derivatives

double QarZebLawEval::StepInside(double t) const
{
    constexpr double step = 0.0001;

    // In a piece from 0.4 to 1, t = 0 steps by 0.0001 and t = 0.6 by -0.0001, both inwards; 0
    // leaves the point to the base class.
    if (t < step) return step;
    return start_ + t > end_ - step ? -step : 0;
}

double QarZebLawEval::EvalFirstDeriv(double t)
{
    const double h = StepInside(t);
    if (h == 0) return QarMathFunctionX::EvalFirstDeriv(t);
    return (-3 * Eval(t) + 4 * Eval(t + h) - Eval(t + 2 * h)) / (2 * h);
}

double QarZebLawEval::EvalSecondDeriv(double t)
{
    const double h = StepInside(t);
    if (h == 0) return QarMathFunctionX::EvalSecondDeriv(t);
    return (2 * Eval(t) - 5 * Eval(t + h) + 4 * Eval(t + 2 * h) - Eval(t + 3 * h)) / (h * h);
}

int QarZebLawEval::IsOptionSupported(int option) const
{
    // Combinations of the three lowest bits pass: 5 does, 8 doesn't.
    constexpr int supported = 7;
    return (option & supported) == option;
}
