#include "QarContainer.h"
#include "QarFeatureNames.h"
#include "QarIZebOptimizationSet.h"
#include "QarMetaClass.h"
#include "QarStartUps.h"
#include "QarZebParmServices.h"
#include "QarZebSpecKeys.h"

namespace
{
// A set that each document has once, found by a feature name that no user gives.
struct KnowledgeSet {
    const char* lateType;
    QarUnicodeString name;
};
const KnowledgeSet parameterSet{"ParameterSet", "QarParameterSet"};
const KnowledgeSet relationSet{"RelationSet", QARZEB_SPEC_RelationSet};
const KnowledgeSet macrosSet{"JuxMacrosSet", "QarMacrosSet"};

QarISpecObject_var RootOf(const QarBaseUnknown_var& object)
{
    return QarZebParmServices::GetLocalLiteralsRoot(object, object);
}

QarISpecObject_var Find(const KnowledgeSet& set, const QarISpecObject_var& father)
{
    const QarSpecObject* place = QarSpecObject::Of(father);
    if (!place || !place->Container()) return NULL_var;
    for (QarSpecObject* feature : place->Container()->Names().Find(set.name))
        if (feature->GetMetaObject()->IsAKindOf(set.lateType) && feature->GetFather() == father) return feature;
    return NULL_var;
}

// Null without the engine, which serves the sets.
QarISpecObject_var Make(const KnowledgeSet& set, const QarISpecObject_var& root)
{
    const QarISpecObject_var startUp = QarStartUps::Find(set.lateType);
    if (!QarIParmPublisher_var(startUp)) return NULL_var;
    const QarISpecObject_var made = startUp->Instanciate(set.name, root->GetFeatContainer());
    QarIParmPublisher_var(root)->Append(made);
    return made;
}

void AddTo(const KnowledgeSet& set, const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher)
{
    const QarISpecObject_var root = RootOf(publisher ? QarBaseUnknown_var(publisher) : object);
    if (!root) return;
    QarIParmPublisher_var found = Find(set, root);
    if (!found) found = Make(set, root);
    if (found) found->Append(object);
}
} // namespace

bool QarZebParmServices::IsExternalParameterSet(const QarISpecObject_var& object)
{
    return object && object->GetName() == QARZEB_SPEC_ExternalParameterSet && QarIZebParameterSet_var(object);
}

QarIZebParameterSet_var QarZebParmServices::GetCurrentParameterSet(const QarIParmPublisher_var& publisher)
{
    return Find(parameterSet, RootOf(publisher));
}

QarIZebRelationSet_var QarZebParmServices::GetCurrentRelationSet(const QarIParmPublisher_var& publisher)
{
    return Find(relationSet, RootOf(publisher));
}

// It lies in the relation set.
QarBaseUnknown_var QarZebParmServices::GetCurrentOptimizationSet(const QarIParmPublisher_var& publisher)
{
    QarListValQarISpecObject_var sets;
    if (const QarIParmPublisher_var relations = GetCurrentRelationSet(publisher))
        relations->GetDirectChildren(QarIZebOptimizationSet::ClassName(), sets);
    return sets.Size() ? QarBaseUnknown_var(sets[1]) : QarBaseUnknown_var();
}

// It lies where other relations do, and has the name that the user gives.
QarBaseUnknown_var QarZebParmServices::GetCurrentRuleBase(const QarIParmPublisher_var& publisher)
{
    QarListValQarISpecObject_var relations;
    for (const QarIParmPublisher_var place : {RootOf(publisher), QarISpecObject_var(GetCurrentRelationSet(publisher))})
        if (place) place->GetDirectChildren(nullptr, relations);
    for (const QarISpecObject_var& relation : relations)
        if (relation->IsSubTypeOf("QarJUXRuleBase")) return relation;
    return NULL_var;
}

void QarZebParmServices::AddToCurrentParameterSet(const QarBaseUnknown_var& object,
                                                  const QarIParmPublisher_var& publisher)
{
    AddTo(parameterSet, object, publisher);
}

void QarZebParmServices::AddToCurrentRelationSet(const QarBaseUnknown_var& object,
                                                 const QarIParmPublisher_var& publisher)
{
    AddTo(relationSet, object, publisher);
}

void QarZebParmServices::AddToCurrentMacrosSet(const QarBaseUnknown_var& object, const QarIParmPublisher_var& publisher)
{
    AddTo(macrosSet, object, publisher);
}

void QarZebParmServices::RemoveFromParameterSet(const QarBaseUnknown_var& object, int)
{
    const QarISpecObject_var feature = object;
    const QarIParmPublisher_var set = feature ? feature->GetFather() : QarISpecObject_var();
    if (QarIZebParameterSet_var(set)) set->RemoveChild(feature);
}
