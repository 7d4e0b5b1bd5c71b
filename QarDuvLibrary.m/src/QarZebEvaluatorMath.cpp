/*
 * Evaluates the mathematical functions by means of the QarZebOperation that an id has in their
 * table. Do computes the result and DoCheckMagnitude checks the units, both from the same
 * operation.
 */
#include "QarZebEvaluatorMath.h"

#include "QarDuvEvaluationError.h"
#include "QarZebOperation.h"

QarZebEvaluatorMath::QarZebEvaluatorMath(const QarZebOperation& function)
    : QarZebEvaluator("QarZebEvaluatorMath"), function_(function)
{
}

QarZebEvaluatorMath::QarZebEvaluatorMath(Id id)
    : QarZebEvaluatorMath(QarZebOperation::Find(id, {QarZebMathFunctions()}))
{
}

const QarZebPlainOperation* QarZebEvaluatorMath::PlainOperation() const { return function_.compute.Plainly(); }

void QarZebEvaluatorMath::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                             const QarZebEvalContext* context) const
{
    // Without a context nothing is computed. Arguments without value are told under the function's
    // name and end the call, which leaves the result as it was.
    if (!context || QarDuvEvalUnsetError::Generate(arguments, context, function_.name)) return;
    function_.compute.run({QarZebArguments(arguments), function_, *result, context});
}

QarZeb::Boolean QarZebEvaluatorMath::DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments,
                                                      const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    return QarZebUnitCheck(function_, *this, *arguments, context).Run(result);
}
