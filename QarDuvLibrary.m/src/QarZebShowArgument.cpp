#include "QarZebShowArgument.h"

#include "QarErrorScope.h"
#include "QarZebFctExpr.h"
#include "QarZebSourceText.h"

QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    if (!argument) return {};
    const QarIZebTerm_var operand = QarZebOperandWith(argument, context);
    const QarZebFctExpr* computed = operand ? operand->Node().AsCall() : nullptr;
    if (computed && !computed->HasOpenUnits()) {
        const QarErrorScope forgotten(QarErrorScope::Forget);
        operand->CheckMagnitude(nullptr);
    }
    return argument->Show();
}
