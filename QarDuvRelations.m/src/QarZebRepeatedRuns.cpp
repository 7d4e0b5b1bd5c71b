#include "QarParmDictionary.h"
#include "QarZebActs.h"
#include "QarZebRelationFeat.h"
#include "QarZebTreeWalk.h"

#include <algorithm>

// Whether a text can be run once more without harm.

bool QarZebRelationFeat::MayBeTried() const
{
    if (const auto& known = Found().acts) return !*known;
    const QarIZebTerm_var body = Body();
    const auto acts = [](QarZebTerm& term) { return term.AsCall() && QarZebActs(*term.AsCall()); };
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
