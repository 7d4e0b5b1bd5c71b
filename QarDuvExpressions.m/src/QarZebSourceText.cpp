#include "QarZebSourceText.h"

#include "QarIParmPublisher.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebFctExpr.h"
#include "QarZebFvar.h"
#include "QarZebParmFunctions.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

static const QarZebTerm* NodeIn(const QarZebEvalContext* context)
{
    return context ? static_cast<const QarZebEvalContextSimple*>(context)->GetNode() : nullptr;
}

const QarZebFctExpr* QarZebCallIn(const QarZebEvalContext* context)
{
    const QarZebTerm* node = NodeIn(context);
    return node ? const_cast<QarZebTerm*>(node)->AsCall() : nullptr;
}

const QarListValQarBaseUnknown_var* QarZebOperandsIn(const QarZebEvalContext* context)
{
    const QarZebTerm* call = NodeIn(context);
    return call ? call->SubExpressions() : nullptr;
}

QarIZebTerm_var QarZebTextIn(const QarZebEvalContext* context)
{
    const QarIZebRelationExp_var relation = context ? context->Relation() : QarIZebRelation_var();
    const QarIZebExpressionTree_var text = relation ? relation->Expression() : QarIZebExpression_var();
    return text ? text->AccessTreeRoot() : QarIZebTerm_var();
}

bool QarZebIsWholeText(const QarZebEvalContext* context)
{
    const QarIZebTerm_var text = QarZebTextIn(context), body = text ? text->GetSubExpr(0) : QarIZebTerm_var();
    return body && &body->Node() == NodeIn(context);
}

QarIZebTerm_var QarZebOperandWith(const QarIZebParm_var& value, const QarZebEvalContext* context)
{
    const QarListValQarBaseUnknown_var* operands = QarZebOperandsIn(context);
    if (!operands) return NULL_var;
    for (const QarIZebTerm_var operand : *operands)
        if (operand->Result() == value) return operand;
    return NULL_var;
}

QarZebFvar* QarZebOwnVariableWith(const QarIZebParm_var& value, const QarZebEvalContext* context)
{
    const QarIZebTerm_var operand = QarZeb_IsVolatile(value) ? QarZebOperandWith(value, context) : NULL_var;
    QarZebFvar* variable = operand ? operand->Node().AsVariable() : nullptr;
    return variable && !variable->IsConst() ? variable : nullptr;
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

static bool IsNegative(const QarZebFctExpr& call) { return call.Name() == "-" && call.SubExpressions()->Size() == 1; }

QarUnicodeString QarZebTypedSourceOf(QarZebTerm& node, const QarZebEvalContext* context)
{
    QarUnicodeString text = QarZebSourceOf(node, context);
    if (const QarZebFvar* variable = node.AsVariable())
        return variable->IsConst() ? text : QarZebValueServices::AsWritten(text);
    if (text.Units().find_first_of(u"`\"") == std::u16string_view::npos)
        for (const char* sign : {"*", "/", "**"}) text.ReplaceAll(QarUnicodeString(" ") + sign + " ", sign);
    return IsNegative(*node.AsCall()) ? "-" + text.SubString(2, -1) : text;
}

bool QarZebNeedsBrackets(QarZebTerm& node)
{
    const QarZebFctExpr* call = node.AsCall();
    if (!call || call->Prototype()->Notation() != QarIZebSignature::OperatorMode) return false;
    const QarUnicodeString sign = call->Name();
    return !IsNegative(*call) && !(sign == "*") && !(sign == "/") && !(sign == "**");
}

QarUnicodeString QarZebFactorOf(QarZebTerm& node, const QarZebEvalContext* context)
{
    const QarUnicodeString text = QarZebTypedSourceOf(node, context);
    return QarZebNeedsBrackets(node) ? "(" + text + ")" : text;
}

QarUnicodeString QarZebNameOf(QarIZebTerm& node, const QarZebEvalContext* context)
{
    const QarUnicodeString source = QarZebSourceOf(node, context);
    return node.Node().AsVariable() ? QarZebValueServices::SuppressBackQuote(source) : source;
}

QarUnicodeString QarZebNameOf(const QarIZebParm_var& value, const QarZebEvalContext* context)
{
    if (const QarIZebTerm_var operand = QarZebOperandWith(value, context)) return QarZebNameOf(*operand, context);
    return value ? value->Name() : "??";
}
