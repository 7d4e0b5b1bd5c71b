#include "QarZebSourceText.h"

#include "QarIParmPublisher.h"
#include "QarIZebExpression.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarNameForms.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebFctExpr.h"
#include "QarZebFvar.h"
#include "QarZebParmFunctions.h"
#include "QarZebRelationFeat.h"
#include "QarZebSetting.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

#include <algorithm>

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

// Where the name begins that ends there.
static std::size_t BeginOfName(std::u16string_view text, std::size_t end)
{
    if (end > 1 && text[end - 1] == u'`') return text.rfind(u'`', end - 2);
    while (end > 0 && QarIsOfWord(text[end - 1])) --end;
    return end;
}

// The whole text of the relation as it was typed. Empty without one.
static QarUnicodeString BodyIn(const QarZebEvalContext* context)
{
    const QarIZebRelationExp_var relation = context ? context->Relation() : QarIZebRelation_var();
    const QarIZebExpression_var text = relation ? relation->Expression() : QarIZebExpression_var();
    const auto* names = text ? QarCast<QarZebRelationFeat>(relation) : nullptr;
    return names ? text->ViewBody(names->ShownNames(relation->Root()).All()) : QarUnicodeString();
}

QarUnicodeString QarZebWithIndexes(const QarUnicodeString& source, const QarZebEvalContext* context)
{
    constexpr std::u16string_view call = u".GetItem(";
    if (BodyIn(context).SearchSubString(QarUnicodeString(call)) >= 0) return source;
    std::u16string text(source.Units());
    for (std::size_t point = 0; (point = text.find(call, point)) != text.npos; ++point) {
        const std::size_t name = BeginOfName(text, point);
        std::size_t close = point + call.size();
        for (int open = 1; close < text.size(); ++close)
            if ((open += (text[close] == u'(') - (text[close] == u')')) == 0) break;
        const bool isOfName = name < point && (name == 0 || text[name - 1] != u'.');
        if (!isOfName || close == text.size()) continue;
        text[close] = u']';
        text.replace(point, call.size(), u"[");
    }
    return QarUnicodeString(std::u16string_view(text));
}

QarUnicodeString QarZebAsInText(const QarUnicodeString& source, const QarZebEvalContext* context)
{
    const QarUnicodeString body = BodyIn(context);
    const QarZebWords words(body);
    const auto [begin, end] = words.Locate(source);
    return begin < end ? words.Text(begin, end) : source;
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
