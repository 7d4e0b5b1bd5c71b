/*
 * Answers questions about a relation's text by searching the tree of its terms. Each answer is
 * looked up in Found first and otherwise worked out and stored through ToBeFound, so the tree
 * needn't be walked again while the answer is kept. A text without a body counts as free of acts,
 * but neither as using only values nor as searching.
 */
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
    // What is stored is whether the text acts, and emplace returns that stored value, so the
    // answer is its opposite.
    return !ToBeFound().acts.emplace(body && QarZebHasTerm(body->Node(), acts));
}

bool QarZebRelationFeat::IsRepeatable() const
{
    // What is no program is repeatable without a look at its body.
    if (!Kind().IsProgram()) return true;
    if (const auto& known = Found().isRepeatable) return *known;
    const QarIZebTerm_var body = Body();
    const Binding& bound = Bind();
    // A variable bound to no parameter belongs to the text itself, so changing such a list doesn't
    // stand against another run.
    const auto isOwnList = [&](QarZebTerm& list) { return list.AsVariable() && !bound.ParameterOf(list); };
    const auto changesList = [&](QarZebTerm& term) {
        const QarZebFctExpr* call = term.AsCall();
        return call && call->Prototype()->Has(QarZebTrait::ChangesObject) && !isOwnList(call->Operand(0));
    };
    const bool isRepeatable =
        body && MayBeTried() && !QarZebHasTerm(body->Node(), changesList) && !FindContinued().Size();
    return ToBeFound().isRepeatable.emplace(isRepeatable);
}

// A text that it runs may ask for anything, and so may methods, but for those of lists and texts.
static bool LooksFurther(QarZebTerm& term)
{
    const QarZebFctExpr* call = term.AsCall();
    if (!call) return false;
    const QarZebSignature& called = *call->Prototype();
    if (called.Has(QarZebTrait::RunsText) || called.Notation() == QarIZebSignature::AttributeMode) return true;
    if (called.Notation() != QarIZebSignature::MethodMode) return false;
    // The type of the first argument, at index 1, decides whether the method is one of a list or a
    // text.
    const QarIZebType_var type = QarIZebArg_var((*called.Prototype())[1])->Type();
    return type != QarParmDictionary::ListType && type != QarParmDictionary::StringType;
}

bool QarZebRelationFeat::UsesOnlyValues() const
{
    if (const auto& known = Found().usesOnlyValues) return *known;
    const QarIZebTerm_var body = Body();
    return ToBeFound().usesOnlyValues.emplace(body && !QarZebHasTerm(body->Node(), LooksFurther));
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
