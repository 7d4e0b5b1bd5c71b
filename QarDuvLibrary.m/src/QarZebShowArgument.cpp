#include "QarZebShowArgument.h"

#include "QarErrorScope.h"
#include "QarZebEvaluator.h"

static QarIZebTerm_var OperandWith(const QarIZebParm_var& value)
{
    const QarZebTerm* call = QarZebEvaluator::CurrentCall();
    const auto* operands = call ? call->SubExpressions() : nullptr;
    if (!operands) return NULL_var;
    for (const QarIZebTerm_var operand : *operands)
        if (operand->Result() == value) return operand;
    return NULL_var; // an item of a list
}

QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument)
{
    if (!argument) return {};
    if (const QarIZebTerm_var operand = OperandWith(argument)) {
        const QarErrorScope forgotten(QarErrorScope::Forget);
        operand->CheckMagnitude(nullptr);
    }
    return argument->Show();
}
