/*
 * Lets plain C++ functions stand in for an expression tree. An object holds either a form
 * function, which gets the evaluator itself and returns a value, or an evaluation function, which
 * gets the arguments and the result and may come with a unit check. Evaluate passes the stored
 * inputs on to Do, which picks whichever function is set.
 */
#include "QarZebEvaluatorFct.h"

#include "QarAssertion.h"
#include "QarZebRaiseExc.h"

QarZebEvaluatorFct::QarZebEvaluatorFct(QarZebFormFunction form, bool isControl)
    : QarZebEvaluator("QarZebEvalContext"), form_(form), isControl_(isControl)
{
    if (!form) QarZebRaiseExc::RaiseNullPtrAccess();
}

QarZebEvaluatorFct::QarZebEvaluatorFct(QarZebEvaluationFunction function, QarZebMagnitudeFunction check)
    : QarZebEvaluator("QarZebFunctionEvaluator"), function_(function), check_(check)
{
    if (!function) QarZebRaiseExc::RaiseNullPtrAccess();
}

void QarZebEvaluatorFct::Run(QarZebFctExpr& node, const QarZebEvalContext* context)
{
    // A control form takes over the whole run of the node, and the value it returns is dropped.
    if (isControl_)
        form_(Self(), context);
    else
        QarZebEvaluator::Run(node, context);
}

void QarZebEvaluatorFct::Evaluate(const QarZebEvalContext* context)
{
    QAR_ASSERT(inputs_);
    Do(inputs_, NULL_var, context);
}

void QarZebEvaluatorFct::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                            const QarZebEvalContext* context) const
{
    if (function_) return function_(arguments, result, context);
    const QarIZebInst_var value = form_(Self(), context);
    // Evaluate passes a null result, so a form that is run that way counts only for its effects.
    if (value && result) result->Valuate(value);
}

QarZeb::Boolean QarZebEvaluatorFct::DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments,
                                                     const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // Without a check function the units are accepted.
    return !check_ || check_(arguments, result, context);
}
