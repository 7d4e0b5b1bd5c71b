#include "QarIZebExpressionTree.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebFctExpr.h"
#include "QarZebRelationFeat.h"
#include "QarZebVariableModes.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

// Rules may go on from their own result where they set it only sometimes. Then it depends on how often they ran.

// Also in a list inside it.
static bool HasItem(const QarIList_var& list, const QarBaseUnknown_var& sought)
{
    std::vector<QarIList_var> lists{list};
    for (std::size_t i = 0; i < lists.size(); ++i) {
        for (int position = 1; position <= lists[i]->GetSize(); ++position) {
            const QarBaseUnknown_var item = QarTake(lists[i]->GetItem(position));
            if (item == sought) return true;
            const QarIList_var inner = QarZebExprServices::ObjectIn(item);
            if (inner && std::ranges::find(lists, inner) == lists.end()) lists.push_back(inner);
        }
    }
    return false;
}

// Or by what it calls.
static bool ReadsWhenCalled(const QarZebRelation_var& called, const QarIZebParm_var& sought)
{
    std::vector<QarZebRelation_var> reached;
    if (called && called->IsCalled()) reached.push_back(called);
    for (std::size_t i = 0; i < reached.size(); ++i)
        for (const QarIZebParm_var input : *reached[i]->InParameters()) {
            if (!reached[i]->DoCallersRead(input)) continue;
            if (QarZebRelation::AreSame(input, sought)) return true;
            const QarZebRelation_var inner = QarZebExprServices::ObjectIn(input);
            const bool isNew = inner && std::ranges::find(reached, inner) == reached.end();
            if (isNew && inner->IsCalled()) reached.push_back(inner);
        }
    return false;
}

QarListValQarBaseUnknown_var QarZebRelationFeat::FindContinued() const
{
    const QarIZebTerm_var root = QarIZebExpressionTree_var(Text())->AccessTreeRoot(), body = root->GetSubExpr(0);
    const QarZebFctExpr* program = body->Node().AsCall();
    if (!program) return {};
    const QarListValQarBaseUnknown_var &parameters = ArgumentParameters(), &variables = *root->FormalVars();
    // Variables whose use may read others.
    std::vector<std::pair<const QarBaseUnknown*, QarBaseUnknown_var>> objects;
    std::unordered_map<const QarBaseUnknown*, int> places;
    for (int i = 1; i <= parameters.Size(); ++i) {
        places.emplace(variables[i]->Identity(), i);
        if (const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(parameters[i]))
            objects.emplace_back(variables[i]->Identity(), object);
    }

    std::vector<QarZebVariableModes::Followed> followed;
    QarListValQarBaseUnknown_var candidates, continued;
    const QarListValQarBaseUnknown_var changedLists = ChangedLists();
    const QarZebVariableModes modes(*program);
    for (const auto& [variable, mode, mayKeepItsValue] : modes.Uses()) {
        const auto place = places.find(variable);
        if (place == places.end()) continue; // a local variable
        const QarBaseUnknown_var& parameter = parameters[place->second];
        if (!(mode & QarIZebArg::Out) && !changedLists.Locate(parameter)) continue;
        std::vector<const QarBaseUnknown*> readers;
        for (const auto& [objectVariable, object] : objects) {
            const QarIList_var list = object;
            if (list ? HasItem(list, parameter) : ReadsWhenCalled(object, parameter)) readers.push_back(objectVariable);
        }
        const bool isRead = mayKeepItsValue || mode & QarIZebArg::In || !readers.empty();
        if (!isRead) continue;
        followed.push_back({variable, std::move(readers)});
        candidates.Append(parameter);
    }
    for (const std::size_t place : QarZebVariableModes::FindContinued(*program, followed))
        continued.Append(candidates[static_cast<int>(place) + 1]);
    return continued;
}

void QarZebRelationFeat::TellOfLastValues()
{
    if (ExpressionType() != QarZebContext::ProgramType) return;
    if (!IsActivated() || !CanBeEvaluated()) return; // of which an error tells
    for (const QarIZebParm_var parameter : FindContinued())
        QarShowWarning(QarGetNlsString("QarJUXDuvLoopDetected", "GoesOn", {Name(), parameter->RelativeName(NULL_var)}),
                       "", "Warning");
}
