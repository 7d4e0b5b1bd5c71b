#include "QarParmDictionary.h"
#include "QarZebExprAttr.h"
#include "QarZebRelationFeat.h"
#include "QarZebTreeWalk.h"

#include <algorithm>

// Whether a text can be run once more without harm.

// Whether the call does something, besides giving a value and changing a list. Others may have changed an attribute
// since it was set.
static bool Acts(const QarZebFctExpr& call)
{
    if (call.Prototype()->Has(QarZebTrait::ChangesObject)) return false;
    if (QarZebExprAttr::WrittenBy(call)) return true;
    const QarIZebSignature::Mode notation = call.Prototype()->Notation();
    if (notation != QarIZebSignature::FunctionMode && notation != QarIZebSignature::MethodMode) return false;
    if (call.Prototype()->Has(QarZebTrait::Acts)) return true;
    return call.ValueType() == QarParmDictionary::VoidType &&
           !(call.Prototype()->Name() == "Compute"); // whose last argument gets it
}

bool QarZebRelationFeat::MayBeTried() const
{
    if (const auto& known = Found().acts) return !*known;
    const QarIZebTerm_var body = Body();
    const auto acts = [](QarZebTerm& term) { return term.AsCall() && Acts(*term.AsCall()); };
    return !ToBeFound().acts.emplace(body && QarZebHasTerm(body->Node(), acts));
}

bool QarZebRelationFeat::IsRepeatable() const
{
    if (!Kind().IsProgram()) return true;
    if (const auto& known = Found().isRepeatable) return *known;
    const QarIZebTerm_var body = Body();
    const Binding& bound = Bind();
    const auto isOwnList = [&](QarZebTerm& list) { return list.AsVariable() && !bound.ParameterOf(list); };
    const auto changesList = [&](QarZebTerm& term) {
        const QarZebFctExpr* call = term.AsCall();
        return call && call->Prototype()->Has(QarZebTrait::ChangesObject) && !isOwnList(call->Operand(0));
    };
    const bool isRepeatable =
        body && MayBeTried() && !QarZebHasTerm(body->Node(), changesList) && !FindContinued().Size();
    return ToBeFound().isRepeatable.emplace(isRepeatable);
}

bool QarZebRelationFeat::Searches() const
{
    if (const auto& known = Found().searches) return *known;
    const QarIZebTerm_var body = Body();
    const auto isSearch = [](QarZebTerm& term) {
        const QarZebFctExpr* call = term.AsCall();
        return call && call->Prototype()->Has(QarZebTrait::Searches);
    };
    return ToBeFound().searches.emplace(body && QarZebHasTerm(body->Node(), isSearch));
}
