#include "QarZebSourceText.h"

#include "QarIParmPublisher.h"
#include "QarJuxServices.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebTerm.h"

const QarListValQarBaseUnknown_var* QarZebOperandsIn(const QarZebEvalContext* context)
{
    const QarZebTerm* call = context ? static_cast<const QarZebEvalContextSimple*>(context)->GetNode() : nullptr;
    return call ? call->SubExpressions() : nullptr;
}

QarIZebTerm_var QarZebOperandWith(const QarIZebParm_var& value, const QarZebEvalContext* context)
{
    const QarListValQarBaseUnknown_var* operands = QarZebOperandsIn(context);
    if (!operands) return NULL_var;
    for (const QarIZebTerm_var operand : *operands)
        if (operand->Result() == value) return operand;
    return NULL_var;
}

QarUnicodeString QarZebSourceOf(const QarIZebTerm& node, const QarZebEvalContext* context)
{
    const QarIZebRelation_var relation = context ? context->Relation() : QarIZebRelation_var();
    QarIParmPublisher_var root = relation ? relation->Root() : QarIParmPublisher_var();
    if (!root) root = QarJuxServices::GetLiteralsRootInUIContext(NULL_var, NULL_var);
    QarZebOstrStream source;
    node.Gen(source, root);
    return source.GetText();
}

QarUnicodeString QarZebSourceOf(const QarIZebParm_var& value, const QarZebEvalContext* context)
{
    if (const QarIZebTerm_var operand = QarZebOperandWith(value, context)) return QarZebSourceOf(*operand, context);
    return value ? value->Name() : "??";
}
