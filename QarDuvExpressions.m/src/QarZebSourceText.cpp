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
#include "QarZebRelationFeat.h"
#include "QarZebSetting.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

static const QarZebTerm* CallIn(const QarZebEvalContext* context)
{
    return context ? static_cast<const QarZebEvalContextSimple*>(context)->GetNode() : nullptr;
}

const QarListValQarBaseUnknown_var* QarZebOperandsIn(const QarZebEvalContext* context)
{
    const QarZebTerm* call = CallIn(context);
    return call ? call->SubExpressions() : nullptr;
}

bool QarZebIsWholeText(const QarZebEvalContext* context)
{
    const QarIZebRelationExp_var relation = context ? context->Relation() : QarIZebRelation_var();
    const QarIZebExpressionTree_var text = relation ? relation->Expression() : QarIZebExpression_var();
    const QarIZebTerm_var root = text ? text->AccessTreeRoot() : QarIZebTerm_var(),
                          body = root ? root->GetSubExpr(0) : QarIZebTerm_var();
    return body && &body->Node() == CallIn(context);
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

namespace
{
const QarZebShownNames* namesInSource = nullptr; // of the relation whose text is written

// Lives while a part of a text is written.
class Source
{
  public:
    explicit Source(const QarZebEvalContext* context)
    {
        const QarIZebRelation_var relation = context ? context->Relation() : QarIZebRelation_var();
        if (relation) root_ = relation->Root();
        if (!root_) root_ = QarJuxServices::GetLiteralsRootInUIContext(NULL_var, NULL_var);
        const auto* text = relation ? QarCast<QarZebRelationFeat>(relation) : nullptr;
        if (text) names_ = text->ShownNames(root_);
        namesInSource = text ? &names_ : nullptr;
    }

    const QarIParmPublisher_var& Root() const { return root_; }

  private:
    QarIParmPublisher_var root_;
    QarZebShownNames names_;
    const QarZebSetting<const QarZebShownNames*> outer_{namesInSource, nullptr};
};
} // namespace

QarUnicodeString QarZebReferenceInSource(const QarZebFvar& variable)
{
    return namesInSource ? namesInSource->ReferenceTo(variable.Result()) : variable.Reference();
}

QarUnicodeString QarZebWrittenName(const QarZebFvar& variable, const QarIParmPublisher_var& publisher)
{
    const QarUnicodeString reference = QarZebReferenceInSource(variable);
    if (reference.GetLengthInChar()) return reference;
    QarZebOstrStream name;
    variable.Gen(name, publisher);
    return QarZebValueServices::AsWritten(name.GetText());
}

QarUnicodeString QarZebSourceOf(const QarIZebTerm& node, const QarZebEvalContext* context)
{
    const Source source(context);
    QarZebOstrStream text;
    node.Gen(text, source.Root());
    return text.GetText();
}

static bool IsNegative(const QarZebFctExpr& call) { return call.Name() == "-" && call.SubExpressions()->Size() == 1; }

QarUnicodeString QarZebTypedSourceOf(QarZebTerm& node, const QarZebEvalContext* context)
{
    const QarZebFvar* variable = node.AsVariable();
    if (variable && !variable->IsConst()) return QarZebWrittenName(*variable, Source(context).Root());
    QarUnicodeString text = QarZebSourceOf(node, context);
    if (variable) return text;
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
