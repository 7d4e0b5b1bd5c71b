#include "QarZebChildParameter.h"

#include "QarContainer.h"
#include "QarFeatureNames.h"
#include "QarIAlias.h"
#include "QarIJuxReaction.h"
#include "QarIZebFeature.h"
#include "QarIZebParm.h"
#include "QarZebParmServices.h"

namespace
{
// More than that may share a name that is common in the document, while the publisher has few children.
constexpr std::size_t few = 50;

// Null for a publisher outside containers.
const std::vector<QarSpecObject*>* FindNamed(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    const QarSpecObject* feature = QarSpecObject::Of(publisher);
    return feature && feature->Container() ? &feature->Container()->Names().Find(name) : nullptr;
}
} // namespace

bool QarZebLiesBelow(QarISpecObject_var feature, const QarISpecObject_var& top)
{
    while (feature && !(feature == top)) feature = feature->GetFather();
    return !!feature;
}

QarISpecObject_var QarZebFindChild(const QarIParmPublisher_var& publisher, const QarUnicodeString& name, const IID& id)
{
    QarListValQarISpecObject_var candidates;
    const auto* named = FindNamed(publisher, name);
    if (named && named->size() <= few)
        for (QarSpecObject* feature : *named) candidates.Append(feature);
    else if (publisher)
        publisher->GetDirectChildren(nullptr, candidates);
    for (const QarISpecObject_var& feature : candidates)
        if (feature->GetFather() == publisher && feature->GetDisplayName() == name && feature->FindInterface(id))
            return feature;
    return NULL_var;
}

QarIZebParm_var QarZebFindChildParameter(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    if (const QarIZebParm_var child = QarZebFindChild(publisher, name, IID_QarIZebParm)) return child;
    const QarISpecObject_var set = QarZebParmServices::GetCurrentParameterSet(publisher);
    return set && set->GetFather() == publisher ? QarZebFindChild(set, name, IID_QarIZebParm) : QarISpecObject_var();
}

bool QarZebHasParameterBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    const auto* named = FindNamed(publisher, name);
    return named && std::ranges::any_of(*named, [&](QarSpecObject* feature) {
               return QarIZebParm_var(feature) && QarZebLiesBelow(feature, publisher);
           });
}

QarISpecObject_var QarZebFindKnowledgeObjectBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name)
{
    const auto isMeant = [&](const QarISpecObject_var& feature) {
        return QarIZebFeature_var(feature) && !QarIZebParm_var(feature) && QarAliasOf(feature) == name &&
               !QarReactionOf(feature) && QarZebLiesBelow(feature, publisher);
    };
    if (const auto* named = FindNamed(publisher, name))
        for (QarSpecObject* feature : *named)
            if (isMeant(feature)) return feature;
    // The document finds its own sets by names that it doesn't show.
    const QarISpecObject_var sets[] = {QarZebParmServices::GetCurrentRelationSet(publisher),
                                       QarZebParmServices::GetCurrentParameterSet(publisher)};
    const auto* const set = std::ranges::find_if(sets, isMeant);
    return set == std::end(sets) ? QarISpecObject_var() : *set;
}

QarListValQarISpecObject_var QarZebFindAllBelow(const QarIParmPublisher_var& publisher, const QarUnicodeString& name,
                                                const IID& id)
{
    QarListValQarISpecObject_var found;
    if (const auto* named = FindNamed(publisher, name))
        for (QarSpecObject* feature : *named)
            if (feature->FindInterface(id) && QarZebLiesBelow(feature, publisher)) found.Append(feature);
    return found;
}
