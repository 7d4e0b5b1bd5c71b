/*
 * Passes the opening and closing of execution steps on to those sources that can be debugged. A
 * stack keeps the expressions whose steps are open: registering pushes, unregistering pops, and
 * Tell hands over the innermost one with the trace. Steps must therefore close in the reverse
 * order of their opening.
 */
#include "QarZebExecutionControllerTrace.h"

#include "QarIDebugEvaluation.h"
#include "QarJuxDebugServices.h"
#include "QarZebStream.h"

namespace
{
QarBaseUnknown_var SourceOf(const QarZebExecutionStep& step)
{
    QarIZebType_var type;
    QarBaseUnknown_var source;
    step.GetSource(type, source);
    return source;
}
} // namespace

void QarZebExecutionControllerTrace::RegisterExecutionStep(QarZebExecutionStep* step)
{
    if (!step) return;
    const QarBaseUnknown_var source = SourceOf(*step);
    if (QarIZebExpression_var(source)) expressions_.Append(source);
    Tell(source, QarIDebugEvaluation::StepOpened);
}

void QarZebExecutionControllerTrace::UnregisterExecutionStep(QarZebExecutionStep* step)
{
    if (!step) return;
    const QarBaseUnknown_var source = SourceOf(*step);
    // Two columns for each level: a step at depth 3 sets the margin to 6.
    QarZebOStream::out.SetMargin(2 * step->GetDepth());
    // Told before the pop, so an expression that closes still finds itself as the innermost one.
    Tell(source, QarIDebugEvaluation::StepClosed);
    if (!QarIZebExpression_var(source)) return;
    if (expressions_.Size()) expressions_.RemovePosition(expressions_.Size());
    // The margin alone doesn't tell: it is empty for two levels.
    if (!expressions_.Size() && !QarJuxDebugServices::GetMargin().GetLengthInChar())
        DispatchCallbacks(GetNewRegisterNotification());
}

void QarZebExecutionControllerTrace::Tell(const QarBaseUnknown_var& source, unsigned int flags)
{
    const QarIDebugEvaluation_var debugged = source;
    if (!debugged) return;
    const int innermost = expressions_.Size();
    debugged->GetTrace(trace_, flags, innermost ? expressions_[innermost] : QarBaseUnknown_var());
}
