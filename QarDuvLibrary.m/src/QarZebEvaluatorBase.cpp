/*
 * Evaluates operators and text methods by means of the QarZebOperation that belongs to an id. Do
 * runs its compute function and DoCheckMagnitude checks the units of the operands, while Run sends
 * assignments a way of their own.
 */
#include "QarZebEvaluatorBase.h"

#include "QarZebFctExpr.h"
#include "QarZebOperation.h"

QarZebEvaluatorBase::QarZebEvaluatorBase(const QarZebOperation& operation)
    : QarZebEvaluator("QarZebEvaluatorBase"), operation_(operation)
{
}

QarZebEvaluatorBase::QarZebEvaluatorBase(Id id)
    : QarZebEvaluatorBase(QarZebOperation::Find(id, {QarZebOperators(), QarZebTextMethods()}))
{
}

bool QarZebEvaluatorBase::TakesAnyValue() const { return operation_.compute.takesAnyValue; }
const QarZebPlainOperation* QarZebEvaluatorBase::PlainOperation() const { return operation_.compute.Plainly(); }

// An assignment has no result, and looks at its operands itself.
void QarZebEvaluatorBase::Run(QarZebFctExpr& node, const QarZebEvalContext* context)
{
    // An assignment whose units are still open takes the general way below.
    if (operation_.id == Assign && !node.HasOpenUnits())
        QarZebAssign(node.Parameter(0), node.Parameter(1), context);
    else
        QarZebEvaluator::Run(node, context);
}

void QarZebEvaluatorBase::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                             const QarZebEvalContext* context) const
{
    // Without arguments or a result nothing is computed, and no error is raised here.
    if (arguments && result) operation_.compute.run({QarZebArguments(arguments), operation_, *result, context});
}

QarZeb::Boolean QarZebEvaluatorBase::DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments,
                                                      const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    return QarZebUnitCheck(operation_, *this, *arguments, context).Run(result);
}
