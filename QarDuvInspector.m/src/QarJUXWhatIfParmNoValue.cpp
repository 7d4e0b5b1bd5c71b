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
#include "QarZebProxy.h"
#include "QarZebRelation.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <memory>

namespace
{
using Objects = QarListValQarBaseUnknown_var;

bool IsActive(const QarIJuxActivable_var& object)
{
    int isActive = 0;
    return object && SUCCEEDED(object->IsActivated(isActive)) && isActive;
}

// Whoever calls a law gives a value for its variable.
bool IsVariableOf(const QarIZebLaw_var& law, const QarSpecObject* parameter)
{
    if (!law) return false;
    const std::unique_ptr<const Objects> variables(law->GetFormalParameters());
    return variables->Locate(parameter);
}

void AddReader(const QarIZebRelation_var& relation, const QarSpecObject* read, Objects& followers)
{
    if (!relation || QarIJuxAction_var(relation) || !relation->IsActivated()) return;
    if (!IsVariableOf(relation, read)) return followers.Append(relation);
    for (const QarBaseUnknown_var& result : *relation->OutParameters()) followers.Append(result);
}

// Relations and lists that follow the feature, and actions that run when it changes. Other documents do so through
// proxies, which may lead to each other in a damaged file.
void AddFollowers(const QarSpecObject* feature, Objects& followers)
{
    std::vector<const QarSpecObject*> same;
    if (feature) same.push_back(feature);
    for (std::size_t i = 0; i < same.size(); ++i)
        same[i]->References().ForEach([&](const QarIncomingReferences::Reference& reference) {
            const QarISpecObject_var owner = reference.owner;
            if (!owner) return;
            if (reference.key == QARZEB_SPECKEY_relparamin) {
                AddReader(owner, feature, followers);
            } else if (reference.key == QARZEB_SPECKEY_sourceList) {
                if (IsActive(owner)) followers.Append(QarOwnActionOf(owner));
            } else if (QarDuvList::Key().items == reference.key) {
                followers.Append(owner);
            } else if (QarZebProxy::TargetKey() == reference.key) {
                if (std::ranges::find(same, reference.owner) == same.end()) same.push_back(reference.owner);
            }
        });
}

Objects FollowersOf(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = QarZebRelation::FeatureBehind(parameter);
    Objects followers;
    if (!feature) return followers;
    AddFollowers(QarSpecObject::Of(feature), followers);
    // Such as its activity, or the row of a design table.
    if (const QarIZebRelation_var owner = feature->GetFather()) followers.Append(owner);
    return followers;
}

// What the relation computes or decides, and what reads the relation itself.
Objects FollowersOf(const QarIZebRelation_var& relation)
{
    Objects followers = *relation->OutParameters();
    if (const QarIZebCheck_var check = relation) followers.Append(check->GetResultParameter());
    AddFollowers(QarSpecObject::Of(relation), followers);
    return followers;
}
} // namespace

int QarJUXWhatIfParmNoValue::Analyze()
{
    if (!current_ || !IsActive()) return results_.Size();
    results_.RemoveAll();
    QarZebDependencyWalk().From(current_, [&](const QarBaseUnknown_var& object) {
        if (const QarIZebRelation_var relation = object) return FollowersOf(relation);
        const QarIZebParm_var parameter = object;
        if (!parameter) return Objects();
        results_.Append(parameter);
        return FollowersOf(parameter);
    });
    return results_.Size();
}

void QarJUXWhatIfParmNoValue::GetAnalyzedObjects(QarListValQarBaseUnknown_var* objects)
{
    if (objects && document_) QarParmDictionary::VisibleParms(document_->GetLiteralsRoot(), *objects, QarZeb::True, 0);
}
