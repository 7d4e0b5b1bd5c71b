/*
 * Finds the parameters that a change of a given object would reach, by walking from it to whatever
 * reads it or is computed from it. FindFollowers starts a dependency walk whose visitor asks one
 * of the two FollowersOf overloads for the next objects, one for relations and one for parameters,
 * and collects the parameters that it visits. Both overloads rest on AddFollowers, which goes
 * through the incoming references of a feature, and on AddEffects, which adds what a relation
 * computes. Analyze does this for the current parameter and keeps the list as its results.
 */
#include "QarJUXWhatIfParmNoValue.h"

#include "QarDocument.h"
#include "QarDuvList.h"
#include "QarIJuxReaction.h"
#include "QarIZebCheck.h"
#include "QarIZebLaw.h"
#include "QarIZebRelation.h"
#include "QarParmDictionary.h"
#include "QarSpecObject.h"
#include "QarZebDependencyWalk.h"
#include "QarZebExprServices.h"
#include "QarZebProxy.h"
#include "QarZebRelation.h"
#include "QarZebSpecKeys.h"

#include <algorithm>

namespace
{
using Objects = QarListValQarBaseUnknown_var;

bool IsActive(const QarIJuxActivable_var& object)
{
    // A null object and a failed query count as inactive, just as a zero answer does.
    int isActive = 0;
    return object && SUCCEEDED(object->IsActivated(isActive)) && isActive;
}

// Whoever calls a law gives a value for its variable.
bool IsVariableOf(const QarIZebLaw_var& law, const QarSpecObject* parameter)
{
    return law && QarFormalParametersOf(law).Locate(parameter);
}

void Add(const Objects& more, Objects& followers)
{
    for (const QarBaseUnknown_var& object : more) followers.Append(object);
}

// What the relation computes, itself or by the actions that it runs.
void AddResults(const QarIZebRelation_var& relation, Objects& followers)
{
    // Both the queue and the record of what was seen. If relation R runs action A and A runs R,
    // the list ends as {R, A}, since R is found in it and not added again.
    std::vector<QarIZebRelation_var> running{relation};
    for (std::size_t i = 0; i < running.size(); ++i) {
        // A copy, since push_back below may move the elements while this one is still in use.
        const QarIZebRelation_var next = running[i];
        Add(*next->OutParameters(), followers);
        if (const QarZebRelation_var own = next) Add(own->ChangedInputs(), followers);
        for (const QarBaseUnknown_var& input : *next->InParameters()) {
            const QarIZebRelation_var action = QarIJuxAction_var(QarZebExprServices::ObjectIn(input));
            if (action && std::ranges::find(running, action) == running.end()) running.push_back(action);
        }
    }
}

void AddReader(const QarIZebRelation_var& relation, const QarSpecObject* read, Objects& followers)
{
    const QarZebRelation_var own = relation;
    // A relation that only fills the feature doesn't depend on it, so a change of the feature
    // doesn't pass through.
    if (!relation || (own && own->OnlyFills(*read))) return;
    // A law that reads its own variable is no follower itself, as the value comes from its
    // callers. Its outputs are, while it is active.
    if (!IsVariableOf(relation, read))
        followers.Append(relation);
    else if (relation->IsActivated())
        Add(*relation->OutParameters(), followers);
}

// The list that has an item, or those that show its items.
void AddLists(const QarSpecObject& list, Objects& followers)
{
    if (!QarDuvList::SharedBy(list)) return followers.Append(&list);
    list.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
        if (QarDuvList::Key().shared == reference.key) followers.Append(reference.owner);
    });
}

// Relations and lists that read the feature, and what reactions to it set. Other documents read it through proxies,
// which may lead back to it in a damaged file.
void AddFollowers(const QarSpecObject* feature, Objects& followers)
{
    std::vector<const QarSpecObject*> same;
    if (feature) same.push_back(feature);
    // By index, since proxies found on the way are appended while the loop runs, and proxies of
    // proxies after them.
    for (std::size_t i = 0; i < same.size(); ++i)
        same[i]->References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            const QarISpecObject_var owner = reference.owner;
            if (reference.key == QARZEB_SPECKEY_relparamin) {
                AddReader(owner, feature, followers);
            } else if (reference.key == QARZEB_SPECKEY_sourceList) {
                const QarIZebRelation_var action = QarOwnActionOf(owner);
                // The reaction itself is passed over: what follows is what its action computes,
                // and just while the reaction is active.
                if (action && IsActive(owner)) AddResults(action, followers);
            } else if (QarDuvList::Key().items == reference.key) {
                AddLists(*reference.owner, followers);
            } else if (QarZebProxy::TargetKey() == reference.key) {
                // Without this test a chain of proxies that leads back to the feature would append
                // it again and again, and the loop would not end.
                if (reference.owner != feature) same.push_back(reference.owner);
            }
        });
}

// What the relation computes or decides, and what reads the relation itself.
void AddEffects(const QarIZebRelation_var& relation, Objects& followers)
{
    AddResults(relation, followers);
    if (const QarIZebCheck_var check = relation) followers.Append(check->GetResultParameter());
    const QarSpecObject* feature = QarSpecObject::Of(relation);
    const QarISpecObject_var distance = feature->GetSpecObject(QARZEB_SPECKEY_distance); // which it may not have yet
    // A missing distance arrives as null, for which AddFollowers adds nothing.
    AddFollowers(QarSpecObject::Of(distance), followers);
    AddFollowers(feature, followers);
}

// An active relation that is no action passes a change on to its effects. An action or an inactive
// law passes it to whatever refers to it. Any other inactive relation ends the path with an empty
// list.
Objects FollowersOf(const QarIZebRelation_var& relation)
{
    const bool isAction = !!QarIJuxAction_var(relation); // runs only for those who call it
    Objects followers;
    if (relation->IsActivated() && !isAction)
        AddEffects(relation, followers);
    else if (isAction || QarIZebLaw_var(relation)) // an inactive law still answers its callers
        AddFollowers(QarSpecObject::Of(relation), followers);
    return followers;
}

Objects FollowersOf(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = QarZebRelation::FeatureBehind(parameter);
    Objects followers;
    if (!feature) return followers;
    AddFollowers(QarSpecObject::Of(feature), followers);
    const QarISpecObject_var father = feature->GetFather();
    const QarIZebRelation_var owner = father;
    // The parameter that switches its father on and off reaches all effects of that relation.
    // Whether it is active now is not asked, because the change may be what turns it on.
    if (owner && QarSpecObject::Of(father)->GetSpecObject(QARZEB_SPECKEY_relactive) == feature)
        AddEffects(owner, followers);
    else if (owner) // such as the row of a design table
        followers.Append(owner);
    return followers;
}
} // namespace

QarJUXWhatIfParmNoValue::QarJUXWhatIfParmNoValue(QarDocument* document)
    : documentRoot_(document ? document->GetLiteralsRoot() : NULL_var)
{
}

QarListValQarBaseUnknown_var QarJUXWhatIfParmNoValue::FindFollowers(const QarListValQarBaseUnknown_var& objects)
{
    Objects parameters;
    // One walk serves all starts, so what two of them have in common is visited and listed once.
    QarZebDependencyWalk walk;
    for (const QarBaseUnknown_var& start : objects)
        walk.From(start, [&](const QarBaseUnknown_var& object) {
            // Tested first: an object that is both relation and parameter goes on as a relation
            // and is not listed.
            if (const QarIZebRelation_var relation = object) return FollowersOf(relation);
            const QarIZebParm_var parameter = object;
            if (!parameter) return Objects();
            // A start that is a parameter gets into the result too, as it is visited like the
            // others.
            parameters.Append(parameter);
            return FollowersOf(parameter);
        });
    return parameters;
}

int QarJUXWhatIfParmNoValue::Analyze()
{
    // Without a current parameter, or while inactive, the former results stay and are counted
    // again.
    if (current_ && IsActive()) results_ = FindFollowers({current_});
    return results_.Size();
}

void QarJUXWhatIfParmNoValue::GetAnalyzedObjects(QarListValQarBaseUnknown_var* objects)
{
    if (objects) QarParmDictionary::VisibleParms(documentRoot_, *objects, QarZeb::True, 0);
}
