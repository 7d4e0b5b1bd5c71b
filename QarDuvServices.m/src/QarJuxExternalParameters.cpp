/*
 * Finds, creates and fills a publisher's external parameter set. Adding an object settles on a
 * root, looks for the set among the root's direct children, makes one when none is found, and
 * appends the object to it. Listing uses the same lookup but doesn't create a set, so a publisher
 * without one gives an empty list.
 */
#include "QarIExternalLink.h"
#include "QarIParmRestore.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttrAccess.h"
#include "QarIZebRelationFactory.h"
#include "QarJuxServices.h"
#include "QarZebRecordChange.h"
#include "QarZebSpecKeys.h"

// The external parameter set of a publisher: parameters that follow others in other documents.
static QarIParmPublisher_var FindExternalSet(const QarIParmPublisher_var& root)
{
    QarListValQarISpecObject_var sets;
    root->GetDirectChildren(QarIZebParameterSet::ClassName(), sets);
    // The first external set wins, and only direct children are asked: one that is nested deeper
    // isn't found.
    for (const QarISpecObject_var& set : sets)
        if (QarZebParmServices::IsExternalParameterSet(set)) return set;
    return NULL_var;
}

static QarIParmPublisher_var MakeExternalSet(const QarIParmPublisher_var& root)
{
    const QarIZebRelationFactory_var factory = root->GetContainer();
    if (!factory) return NULL_var;
    const QarIParmPublisher_var set = factory->CreateParameterSet(QARZEB_SPEC_ExternalParameterSet);
    QarZebParmServices::Update(set);
    root->Append(set);
    if (const QarIParmRestore_var restored = set) restored->Restore();
    QarRedraw(root);
    QarZebRecordChange(set, QarZebChangeKind::Creation, "Creation parameterset");
    return set;
}

void QarJuxServices::AddToCurrentExternalParameterSet(const QarBaseUnknown_var& object,
                                                      const QarIParmPublisher_var& root)
{
    const QarIParmPublisher_var publisher = root ? root : GetLocalLiteralsRoot(object, NULL_var);
    if (!publisher) return;
    QarIParmPublisher_var set = FindExternalSet(publisher);
    if (!set) set = MakeExternalSet(publisher);
    const QarISpecObject_var feature = object;
    if (!set || !feature) return;
    set->Append(feature);
    QarRedraw(set);
}

HRESULT QarJuxServices::ListContextualParameters(QarListValQarBaseUnknown_var& list, const QarIParmPublisher_var& root)
{
    // Emptied before the root is checked, so a failed call leaves no entries of an earlier one
    // behind.
    list.RemoveAll();
    if (!root) return E_FAIL;
    QarListValQarISpecObject_var links;
    // Only a null root is an error. A root without an external set still gives S_OK.
    if (const QarIParmPublisher_var set = FindExternalSet(root))
        set->GetDirectChildren(QarIExternalLink::ClassName(), links);
    for (const QarISpecAttrAccess_var link : links)
        if (link->HasValue(QARZEB_SPECKEY_ContextualLink)) list.Append(link);
    return S_OK;
}
