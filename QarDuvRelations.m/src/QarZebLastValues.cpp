/*
 * Compares what the text of a rule writes with what it reads, directly or through lists and called
 * relations, to find values carried over from one run to the next. FindContinued gathers the
 * candidates and leaves the order of reading and writing in the text to QarZebVariableModes;
 * TellOfLastValues warns of what it finds. FirstUseOf and OwnResults sort results that are inputs
 * too by how the text continues them, and SetsAnew answers the opposite question, whether an
 * output is written in any case.
 */
#include "QarIZebExpressionTree.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebRelationFeat.h"
#include "QarZebTreeWalk.h"
#include "QarZebVariableModes.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>
#include <utility>
#include <vector>

// Finds the parameters that a rule may compute from the result of its own last run, since it doesn't set them each
// time. Their values then depend on how often it ran.

using Objects = std::unordered_set<const QarBaseUnknown*>; // as QarZebRelation::Meant gives them

// Also those of a list inside it.
static Objects ItemsOf(const QarIList_var& list)
{
    // The identities of opened lists stop endless rounds when lists contain each other. If L holds
    // a and M, and M holds b and L, the items are a, M, b and L, and each list is opened once.
    Objects items, opened{list->Identity()};
    std::vector<QarIList_var> lists{list};
    // By index, because lists grows inside the loop and iterators would become invalid.
    for (std::size_t i = 0; i < lists.size(); ++i)
        for (int position = 1, size = lists[i]->GetSize(); position <= size; ++position) {
            const QarBaseUnknown_var item = QarTake(lists[i]->GetItem(position));
            items.insert(QarZebRelation::Meant(item));
            const QarIList_var inner = QarZebExprServices::ObjectIn(item);
            if (inner && opened.insert(inner->Identity()).second) lists.push_back(inner);
        }
    return items;
}

// What a call of the relation reads, also through what its text calls.
static Objects ReadWhenCalled(const QarZebRelation_var& called)
{
    Objects inputs;
    std::vector<QarZebRelation_var> reached;
    // A relation that isn't called contributes nothing, and neither does null, so the result is
    // then empty.
    if (called && called->IsCalled()) reached.push_back(called);
    for (std::size_t i = 0; i < reached.size(); ++i)
        for (const QarIZebParm_var input : *reached[i]->InParameters()) {
            // An input seen before isn't followed again, which also ends the walk for relations
            // that call each other.
            if (!reached[i]->DoCallersRead(input) || !inputs.insert(QarZebRelation::Meant(input)).second) continue;
            const QarZebRelation_var inner = QarZebExprServices::ObjectIn(input);
            if (inner && inner->IsCalled()) reached.push_back(inner);
        }
    return inputs;
}

QarListValQarBaseUnknown_var QarZebRelationFeat::FindContinued() const
{
    // The root holds the formal variables, and its first subexpression is the body.
    const QarIZebTerm_var root = QarIZebExpressionTree_var(Text())->AccessTreeRoot(), body = root->GetSubExpr(0);
    const QarZebFctExpr* program = body->Node().AsCall();
    if (!program) return {};
    // Both lists run in step: variable i of the text stands for parameter i. The places found
    // below rely on this.
    const QarListValQarBaseUnknown_var &parameters = ArgumentParameters(), &variables = *root->FormalVars();
    std::vector<std::pair<const QarBaseUnknown*, Objects>> readings; // what the use of a variable reads besides
    std::unordered_map<const QarBaseUnknown*, int> places;
    for (int i = 1; i <= parameters.Size(); ++i) {
        places.emplace(variables[i]->Identity(), i);
        const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(parameters[i]);
        const QarSpecObject* stored = QarSpecObject::Of(object);
        // An object that is merely filled by the rule counts as read by nobody through it.
        if (stored && OnlyFills(*stored)) continue;
        // Using a list may read any of its items, and using a relation reads the inputs of its
        // call. Later a parameter is looked up in these sets.
        if (const QarIList_var list = object)
            readings.emplace_back(variables[i]->Identity(), ItemsOf(list));
        else if (object)
            readings.emplace_back(variables[i]->Identity(), ReadWhenCalled(object));
    }

    std::vector<QarZebVariableModes::Followed> followed;
    QarListValQarBaseUnknown_var candidates, continued;
    const QarListValQarBaseUnknown_var changedLists = ChangedLists();
    const QarZebVariableModes modes(*program);
    for (const auto& [variable, mode, mayKeepItsValue] : modes.Uses()) {
        const auto place = places.find(variable);
        if (place == places.end()) continue; // a local variable
        const QarBaseUnknown_var& parameter = parameters[place->second];
        // The text changes a list by methods too, without an assignment, so a list that isn't an
        // output may still be a result.
        if (!(mode & QarIZebArg::Out) && !changedLists.Locate(parameter)) continue;
        const QarBaseUnknown* meant = QarZebRelation::Meant(parameter);
        std::vector<const QarBaseUnknown*> readers;
        // Catches detours: if the rule writes x and calls a relation that reads x, the variable of
        // that relation becomes a reader of x.
        for (const auto& [reader, read] : readings)
            if (read.contains(meant)) readers.push_back(reader);
        // A parameter that is always written and never read can't carry anything over. One that
        // may keep its value counts as read, since the old value remains when the text skips the
        // assignment.
        const bool isRead = mayKeepItsValue || mode & QarIZebArg::In || !readers.empty();
        if (!isRead) continue;
        // Must grow together with candidates, since the places found below refer to both.
        followed.push_back({variable, std::move(readers)});
        candidates.Append(parameter);
    }
    for (const std::size_t place : QarZebVariableModes::FindContinued(*program, followed))
        continued.Append(candidates[static_cast<int>(place) + 1]);
    return continued;
}

static bool IsAssignment(const QarZebFctExpr& call) { return call.Name() == "=" && call.SubExpressions()->Size() == 2; }
static bool IsSum(const QarZebFctExpr& call) { return call.Name() == "+"; }
static bool IsOperator(const QarZebFctExpr& call)
{
    return call.Prototype()->Notation() == QarIZebSignature::OperatorMode;
}

// The first statement that uses the result decides. As the body of a rule, x = x + 1 gives Summed,
// x = 2 * x gives Advanced, and x = f(x) gives Corrected, as does a condition that reads x first.
// Corrected is also the answer when nothing is found.
QarZebRelationFeat::OwnResult::Use QarZebRelationFeat::FirstUseOf(const QarIZebParm_var& result) const
{
    const auto isResult = [&](QarZebTerm& term) { return Bind().ParameterOf(term) == result; };
    // Looks for the result below value, but enters just the calls that operations accepts. With
    // IsSum it finds x in x + 1 but not in x * 2 + 1, where x lies under the product.
    const auto isReachedBy = [&](QarZebTreeWalk::Enters operations, QarZebTerm& value) {
        for (QarZebTreeWalk walk(value, operations); QarZebTerm* term = walk.Next();)
            if (isResult(*term)) return true;
        return false;
    };
    const QarIZebTerm_var body = Body();
    if (!body) return OwnResult::Corrected;
    // Assignments aren't entered but judged as a whole below, so a result met as a term of its own
    // is one outside them.
    QarZebTreeWalk statements(body->Node(), [](const QarZebFctExpr& call) { return !IsAssignment(call); });
    while (QarZebTerm* term = statements.Next()) {
        const QarZebFctExpr* call = term->AsCall();
        if (isResult(*term)) break; // in a condition, or as an argument
        // An assignment such as x = 5 or y = 3 doesn't read the result and is passed over.
        if (!call || !IsAssignment(*call) || !QarZebHasTerm(call->Operand(1), isResult)) continue;
        // The result is read for another variable, as in y = x, or inside a function call: no
        // simple continuation.
        if (!isResult(call->Operand(0)) || !isReachedBy(&IsOperator, call->Operand(1))) break;
        return isReachedBy(&IsSum, call->Operand(1)) ? OwnResult::Summed : OwnResult::Advanced;
    }
    return OwnResult::Corrected;
}

std::vector<QarZebRelationFeat::OwnResult> QarZebRelationFeat::OwnResults() const
{
    std::vector<OwnResult> results;
    if (Type() != QarZebContext::RelationExpPgType) return results;
    for (const QarIZebParm_var result : *OutParameters())
        if (InParameters()->Locate(result)) results.push_back({result, FirstUseOf(result)});
    return results;
}

bool QarZebRelationFeat::SetsAnew(const QarIZebParm_var& output) const
{
    // Without a program there is no branch that could leave the output out.
    if (!Kind().IsProgram()) return true;
    // Locate counts from 1, so 0 stands for an output that isn't among the arguments as well as
    // for a relation that can't be repeated. Both give false.
    const int place = IsRepeatable() ? ArgumentParameters().Locate(output) : 0;
    if (!place) return false;
    const QarIZebTerm_var root = Text()->AccessTreeRoot(), body = root->GetSubExpr(0);
    const QarZebFctExpr* program = body->Node().AsCall();
    return program && QarZebVariableModes::AlwaysWrites(*program, *(*root->FormalVars())[place]->Identity());
}

void QarZebRelationFeat::TellOfLastValues()
{
    if (!Kind().IsProgram()) return;
    if (!IsActivated() || !CanBeEvaluated()) return; // of which an error tells
    // Shows one warning for each parameter found, and none when there are none.
    for (const QarIZebParm_var parameter : FindContinued())
        QarShowWarning(QarGetNlsString("QarJUXDuvLoopDetected", "GoesOn", {Name(), parameter->Pathname(NULL_var)}), "",
                       "Warning");
}
