/*
 * Lists the relations and design tables of a set, and keeps display and change records in step as
 * children are added or the set is let go.
 */
#include "QarZebRelationSet.h"

#include "QarIRedrawEvent.h"
#include "QarISpecAttrAccess.h"
#include "QarJuxRecServices.h"
#include "QarJuxServices.h"
#include "QarMetaClass.h"
#include "QarSpecUpdate.h"
#include "QarZebRecordChange.h"
#include "QarZebServices.h"

QAR_EXTENSION(QarZebRelationSet, "RelationSet");

QarListValQarBaseUnknown_var* QarZebRelationSet::ListRelations()
{
    // Nothing here keeps the list, so the caller has to delete it.
    auto* relations = new QarListValQarBaseUnknown_var;
    for (const IID& id : {IID_QarIZebRelationExp, IID_QarIDesignTable})
        QarZebMigrateServices::GetDirectChildren(this, id, *relations);
    return relations;
}

void QarZebRelationSet::Append(const QarISpecObject_var& child)
{
    if (!child) return;
    QarZebDescendants::Append(child);
    // While a record context is open the set isn't redrawn for each child.
    if (!QarJuxRecServices::RecordContext()) QarRedraw(GetSpecObject());
    const QarMetaClass* kind = child->GetMetaObject();
    // Other children are appended too, but leave no creation record.
    if (kind->IsAKindOf("Relation") || kind->IsAKindOf("juxReaction"))
        QarZebRecordChange(child->GetFeatContainer(), child, GetSpecObject(), QarZebChangeKind::Creation,
                           "Ajout dans relationset");
}

// In an instance of a user-defined feature the set is updated with its relations.
void QarZebRelationSet::Restore()
{
    if (QarJuxServices::IsTemplateInstantiating() == -1 || !QarZebServices::IsSpecUnderUdF(GetSpecObject())) return;
    QarISpecAttrAccess_var(GetSpecObject())->SetQuality(CompAttrKey(), QarSpecUpdate::Input);
}

void QarZebRelationSet::LetGo(int closing)
{
    // The node is told before the base class lets go, and not at all when closing.
    if (const QarIRedrawEvent_var node = GetSpecObject(); node && !closing) node->RedrawRemoval();
    QarZebDescendants::LetGo(closing);
}
