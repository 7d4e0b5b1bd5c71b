#include "QarZebItemText.h"

#include "QarIZebArg.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebInst.h"
#include "QarParmDictionary.h"
#include "QarZebActs.h"
#include "QarZebCompiledText.h"
#include "QarZebTreeWalk.h"

#include <algorithm>

namespace
{
// Null when the method has none of that name.
QarZebTerm* FindArgument(const QarZebFctExpr& method, const char* name)
{
    const QarListValQarBaseUnknown_var& declared = *method.Prototype()->Prototype();
    for (int i = 0; i < std::min(declared.Size(), method.SubExpressions()->Size()); ++i)
        if (QarIZebArg_var(declared[i + 1])->Name() == name) return &method.Operand(i);
    return nullptr;
}

// Whether the text is joined there. What is joined to a number may be a number itself.
bool IsJoined(const QarZebFctExpr& call) { return call.Name() == "+" && !QarZebIsNumber(call.ValueType()); }

// A text as it is joined from constants, with 1 for each number: "x > 1" for "x > " + Limit. Nothing when it has other
// parts, or when an empty number would make one word of those beside it.
class WrittenText
{
  public:
    std::optional<QarUnicodeString> Read(QarZebTerm& text)
    {
        for (QarZebTreeWalk walk(text, &IsJoined); QarZebTerm* term = walk.Next();) {
            const QarZebFctExpr* call = term->AsCall();
            const QarZebFvar* variable = term->AsVariable();
            if (QarZebIsNumber(term->ValueType()) || (call && call->Name() == "ToString"))
                AddNumber();
            else if (variable && variable->IsConst())
                AddConstant(variable->CurrentParameter()->Value()->AsString());
            else if (!call || !IsJoined(*call))
                return std::nullopt;
        }
        return areApart_ ? std::optional(text_) : std::nullopt;
    }

  private:
    static bool IsBlankAt(const QarUnicodeString& text, int i) { return text[i] == u' '; }

    void AddNumber()
    {
        if (!endsWithNumber_) isBlankBefore_ = !Length() || IsBlankAt(text_, Length() - 1);
        endsWithNumber_ = true;
        text_.Append("1");
    }
    void AddConstant(const QarUnicodeString& part)
    {
        if (!part.GetLengthInChar()) return;
        areApart_ &= !endsWithNumber_ || isBlankBefore_ || IsBlankAt(part, 0);
        endsWithNumber_ = false;
        text_.Append(part);
    }
    int Length() const { return text_.GetLengthInChar(); }

    QarUnicodeString text_;
    bool endsWithNumber_ = false, isBlankBefore_ = false, areApart_ = true;
};

// As the method compiles it. Null when it can't be used now: other types may be known later.
QarIZebEvaluator_var Compiled(const QarZebFctExpr& method, const QarUnicodeString& text)
{
    const auto typeNamedBy = [&](const char* argument) {
        QarZebTerm* term = FindArgument(method, argument);
        const auto name = term ? WrittenText().Read(*term) : std::nullopt;
        return name ? QarParmDictionary::FindType(*name) : QarIZebType_var();
    };
    QarIZebType_var type = typeNamedBy("Type"), result = typeNamedBy("TypeOutput");
    QarZebCompiledText::Kind kind = QarZebCompiledText::Program;
    if (FindArgument(method, "Condition")) kind = QarZebCompiledText::Condition;
    if (const QarZebTerm* total = FindArgument(method, "Result")) {
        kind = QarZebCompiledText::Expression;
        result = total->ValueType()->IsaString() ? QarParmDictionary::StringType : QarParmDictionary::RealType;
    }
    if (!type) return NULL_var;
    return QarZebCompiledText(kind, type, result, text).Evaluator();
}

// Null when the method runs none on items.
QarZebTerm* FindItemText(const QarZebFctExpr& method)
{
    QarZebTerm* text = FindArgument(method, "Expression");
    return text ? text : FindArgument(method, "Condition");
}

bool IsComputed(QarZebTerm* text) { return text && !WrittenText().Read(*text); }

bool DoesMoreThanCompute(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    return call && (QarZebActs(*call) || call->Prototype()->Has(QarZebTrait::ChangesObject | QarZebTrait::RunsText));
}
} // namespace

bool QarZebIsNumber(const QarIZebType_var& type) { return type && (type->IsaReal() || type->IsaBoolean()); }

std::optional<bool> QarZebItemTextHas(const QarZebFctExpr& method, bool (*isMeant)(QarZebTerm& term))
{
    QarZebTerm* text = FindItemText(method);
    if (!text) return false;
    const auto written = WrittenText().Read(*text);
    if (!written) return true;
    if (!written->GetLengthInChar()) return false;
    if (IsComputed(FindArgument(method, "Type")) || IsComputed(FindArgument(method, "TypeOutput"))) return true;
    const QarIZebExpressionTree_var compiled = Compiled(method, *written);
    if (!compiled) return std::nullopt;
    return QarZebHasTerm(compiled->AccessTreeRoot()->GetSubExpr(0)->Node(), isMeant);
}

bool QarZebMayRunItems(const QarZebFctExpr& method)
{
    return !FindItemText(method) || QarZebItemTextHas(method, &DoesMoreThanCompute).value_or(true);
}
