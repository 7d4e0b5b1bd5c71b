#include "QarZebExecutionControllerTrace.h"

#include "QarIDebugEvaluation.h"
#include "QarJuxDebugServices.h"
#include "QarZebStream.h"

namespace
{
constexpr unsigned int Begin = 1, End = 2;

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
    const QarIZebExpression_var expression =
        expressions_.Size() ? expressions_[expressions_.Size()] : QarBaseUnknown_var();
    if (const QarIDebugEvaluation_var told = source) told->GetTrace(trace_, Begin, expression);
}

void QarZebExecutionControllerTrace::UnregisterExecutionStep(QarZebExecutionStep* step)
{
    if (!step) return;
    const QarBaseUnknown_var source = SourceOf(*step);
    QarZebOStream::out.SetMargin(2 * step->GetDepth());
    const QarIZebExpression_var expression =
        expressions_.Size() ? expressions_[expressions_.Size()] : QarBaseUnknown_var();
    if (const QarIDebugEvaluation_var told = source) told->GetTrace(trace_, End, expression);
    if (!QarIZebExpression_var(source)) return;
    if (expressions_.Size()) expressions_.RemovePosition(expressions_.Size());
    if (!QarJuxDebugServices::GetMargin().GetLengthInChar()) DispatchCallbacks(GetNewRegisterNotification());
}
