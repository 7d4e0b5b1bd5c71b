/*
 * Names relations, places them under a publisher and joins them to the update; placing a relation
 * ends with joining it.
 */
#include "QarZebPlaceRelation.h"

#include "QarCheckNameIsFree.h"
#include "QarIZebRelation.h"
#include "QarJuxServices.h"
#include "QarZebParmServices.h"

void QarZebNameRelation(const QarISpecObject_var& relation, const QarISpecObject_var& root)
{
    const QarUnicodeString name = relation->GetDisplayName();
    if (!name.GetLengthInChar() || QarIsNameTaken(name, root)) relation->SetAutoNameFather(root);
}

void QarZebPlaceRelation(const QarISpecObject_var& relation, const QarIParmPublisher_var& publisher)
{
    const bool isRoot = publisher == QarZebParmServices::GetLocalLiteralsRoot(publisher, NULL_var);
    // A root of local literals, or a publisher that refuses appended children, gets the relation
    // through its current relation set instead.
    if (isRoot || !publisher->AllowUserAppend())
        QarZebParmServices::AddToCurrentRelationSet(relation, publisher);
    else
        publisher->Append(relation);
    if (const QarIZebRelation_var placed = relation) QarZebJoinUpdate(placed);
}

void QarZebJoinUpdate(const QarIZebRelation_var& relation)
{
    if (!QarJuxServices::GetRelationUpdateSetting() || SUCCEEDED(relation->IntegrateToUpdateProcess(1))) return;
    // Reached when integration was wanted but failed; a relation that counts as integrated all the
    // same loses its in link.
    if (relation->IsIntegratedToUpdateProcess()) QarJuxServices::RemoveInLinkToRelationForUpdate(relation);
}
