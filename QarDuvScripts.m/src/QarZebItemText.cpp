#include "QarZebItemText.h"

#include "QarIZebArg.h"
#include "QarIZebExpressionTree.h"
#include "QarIZebInst.h"
#include "QarParmDictionary.h"
#include "QarZebActs.h"
#include "QarZebCompiledText.h"
#include "QarZebTreeWalk.h"

#include <algorithm>
#include <optional>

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

std::optional<QarUnicodeString> ConstantIn(QarZebTerm& term)
{
    const QarZebFvar* variable = term.AsVariable();
    if (!variable || !variable->IsConst()) return std::nullopt;
    return variable->CurrentParameter()->Value()->AsString();
}

// Without a bracket, nothing is called, and without an equals sign of its own, nothing is set.
bool CanOnlyCompare(const QarUnicodeString& part)
{
    const std::u16string_view signs = part.Units();
    for (std::size_t i = 0; i < signs.size(); ++i) {
        const bool isBehindOther = i > 0 && std::u16string_view(u"<>=").find(signs[i - 1]) != signs.npos;
        const bool isAssignment = signs[i] == u'=' && !isBehindOther && !signs.substr(i + 1).starts_with(u'=');
        if (signs[i] == u'(' || isAssignment) return false;
    }
    return true;
}

// Whether the text is joined from numbers and such parts, as "x > " + Limit.
bool IsJoinedComparison(QarZebTerm& text)
{
    const auto mayBeMore = [](QarZebTerm& term) {
        const QarIZebType_var& type = term.ValueType();
        if (const QarZebFctExpr* call = term.AsCall())
            return type->IsaString() && call->Name() != "+" && call->Name() != "ToString";
        const auto part = type->IsaString() ? ConstantIn(term) : std::nullopt;
        return part && !CanOnlyCompare(*part);
    };
    return !QarZebHasTerm(text, mayBeMore);
}

// As the method compiles it. Null when it can't be used now: other types may be known later.
QarIZebEvaluator_var Compiled(const QarZebFctExpr& method, const QarUnicodeString& text)
{
    const auto typeNamedBy = [&](const char* argument) {
        QarZebTerm* term = FindArgument(method, argument);
        const auto name = term ? ConstantIn(*term) : std::nullopt;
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

bool DoesMoreThanCompute(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    return call && (QarZebActs(*call) || call->Prototype()->Has(QarZebTrait::ChangesObject | QarZebTrait::RunsText));
}
} // namespace

bool QarZebMayRunItems(const QarZebFctExpr& method)
{
    QarZebTerm* text = FindArgument(method, "Expression");
    if (!text) text = FindArgument(method, "Condition");
    if (!text) return true;
    const auto written = ConstantIn(*text);
    if (!written) return !IsJoinedComparison(*text);
    const QarIZebExpressionTree_var compiled = Compiled(method, *written);
    return !compiled || QarZebHasTerm(compiled->AccessTreeRoot()->GetSubExpr(0)->Node(), &DoesMoreThanCompute);
}
