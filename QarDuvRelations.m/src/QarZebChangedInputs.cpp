#include "QarZebExprServices.h"
#include "QarZebMajordomeAction.h"
#include "QarZebRelationFeat.h"
#include "QarZebTreeWalk.h"

#include <algorithm>

// What a text changes without assigning it a value.

// A variable that is the object of a method which changes it, or an argument of a program that the text runs.
struct QarZebRelationFeat::Handed {
    QarZebFvar* variable;
    int place;               // among the arguments, from 1; 0 for a method
    QarIZebParm_var program; // null for one that only the run tells
};

std::vector<QarZebRelationFeat::Handed> QarZebRelationFeat::FindHanded() const
{
    std::vector<Handed> handed;
    const QarIZebTerm_var body = Body();
    if (!body) return handed;
    const Binding& bound = Bind();
    const auto add = [&](const QarZebFctExpr& call, int place, const QarIZebParm_var& program) {
        if (QarZebFvar* variable = call.Operand(place).AsVariable()) handed.push_back({variable, place, program});
    };
    for (QarZebTreeWalk walk(body->Node()); QarZebTerm* term = walk.Next();) {
        const QarZebFctExpr* call = term->AsCall();
        if (!call) continue;
        if (call->Prototype()->Has(QarZebTrait::ChangesObject)) add(*call, 0, NULL_var);
        if (!(call->Prototype()->Name() == "Run")) continue;
        const QarIZebParm_var program = bound.ParameterOf(call->Operand(0));
        for (int i = 1; i < call->SubExpressions()->Size(); ++i) add(*call, i, program);
    }
    return handed;
}

QarListValQarBaseUnknown_var QarZebRelationFeat::ChangedLists() const
{
    if (!HasListArguments()) return {}; // whatever the text does, which needn't be read to know that
    if (const auto& known = Found().changedLists) return *known;
    QarListValQarBaseUnknown_var lists;
    for (const Handed& each : FindHanded())
        if (const QarIZebParm_var list = Bind().ParameterOf(*each.variable); list && !each.place) lists.Append(list);
    lists.RemoveDuplicates(); // a text may append to the same list a thousand times
    return ToBeFound().changedLists.emplace(lists);
}

QarListValQarBaseUnknown_var QarZebRelationFeat::ChangedInputs() const
{
    QarListValQarBaseUnknown_var changed;
    const bool mayChangeAny = HasListArguments() || HasFeaturesInside() || IsCalled();
    if (!mayChangeAny) return changed;
    for (const Handed& each : FindHanded())
        if (const QarIZebParm_var input = Bind().ParameterOf(*each.variable); input && IsChanged(each))
            changed.Append(input);
    changed.RemoveDuplicates();
    return changed;
}

// Scripts may change all that they get, actions only what their texts set, or hand on to others that do.
bool QarZebRelationFeat::IsChanged(const Handed& variable)
{
    struct Call {
        explicit Call(const Handed& handed) : place(handed.place)
        {
            const QarZebRelation_var program = QarZebExprServices::ObjectIn(handed.program);
            action = QarCast<QarZebRelationFeat>(program);
        }
        bool operator==(const Call&) const = default;

        const QarZebRelationFeat* action; // null for a method, and for any other program
        int place;
    };
    std::vector<Call> calls{Call(variable)};
    for (std::size_t i = 0; i < calls.size(); ++i) {
        const auto [action, place] = calls[i];
        if (!action) return true;
        const std::vector<Handed> handedOn = action->FindHanded();
        const auto isIt = [&](const QarIZebArg_var& argument) {
            return argument && QarZebMajordomeAction::PlaceOf(argument) == place;
        };
        const auto isSet = [&](const QarIZebArg_var& argument) {
            return isIt(argument) && argument->GetMode() & QarIZebArg::Out;
        };
        const QarIZebSignature_var signature = action->Bind().signature;
        if (signature && std::ranges::any_of(*signature->Prototype(), isSet)) return true;
        for (const Handed& next : handedOn)
            if (isIt(next.variable->Argument()) && std::ranges::find(calls, Call(next)) == calls.end())
                calls.emplace_back(next);
    }
    return false;
}
