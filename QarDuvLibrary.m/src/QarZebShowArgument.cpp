#include "QarZebShowArgument.h"

#include "QarErrorScope.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebFctExpr.h"

static QarIZebTerm_var OperandWith(const QarIZebParm_var& value, const QarZebEvalContext* context)
{
    const QarZebTerm* call = context ? static_cast<const QarZebEvalContextSimple*>(context)->GetNode() : nullptr;
    const auto* operands = call ? call->SubExpressions() : nullptr;
    if (!operands) return NULL_var;
    for (const QarIZebTerm_var operand : *operands)
        if (operand->Result() == value) return operand;
    return NULL_var; // an item of a list
}

QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    if (!argument) return {};
    const QarIZebTerm_var operand = OperandWith(argument, context);
    const QarZebFctExpr* computed = operand ? operand->Node().AsCall() : nullptr;
    if (computed && !computed->HasOpenUnits()) {
        const QarErrorScope forgotten(QarErrorScope::Forget);
        operand->CheckMagnitude(nullptr);
    }
    return argument->Show();
}
