/*
 * Keeps a list of references to relations on the root of a part's local literals. Add makes the
 * list at its first use, while Has asks the relation which lists refer to it and so needs no root.
 */
#include "QarZebRelationsToUpdate.h"

#include "QarDocument.h"
#include "QarISpecAttribute.h"
#include "QarSpecUpdate.h"
#include "QarZebParmServices.h"

#include <memory>
#include <string_view>

namespace
{
const QarUnicodeString listName = "relsToUpdate";

// Null outside parts.
QarISpecObject_var RootOf(const QarISpecObject_var& relation)
{
    const QarIContainer_var container = relation ? relation->GetFeatContainer() : QarIContainer_var();
    const QarDocument* document = QarZebParmServices::GetDocument(container);
    // The string_view makes this a comparison of characters, not of pointers.
    if (!document || document->IsA() != std::string_view("QarPart")) return NULL_var;
    return QarZebParmServices::GetLocalLiteralsRoot(NULL_var, container);
}
} // namespace

int QarZebRelationsToUpdate::Has(const QarISpecObject_var& relation)
{
    if (!relation) return 0;
    // The returned list is owned here and deleted on leaving.
    const std::unique_ptr<QarListValQarBaseUnknown_var> lists(
        relation->InverseAttrLink(QarISpecObject::ClassName(), listName, ""));
    return lists && lists->Size() != 0;
}

HRESULT QarZebRelationsToUpdate::Add(const QarISpecObject_var& relation)
{
    const QarISpecObject_var root = RootOf(relation);
    if (!root) return E_FAIL;
    // This keeps a relation from being listed twice. S_FALSE still counts as success for
    // SUCCEEDED.
    if (Has(relation)) return S_FALSE;
    const QarISpecAttrAccess_var access = root;
    if (!access->GetKey(listName)) {
        const QarISpecAttribute_var list = root->AddAttribute(listName, TCList, TCReference);
        if (!list) return E_FAIL;
        list->SetQuality(QarSpecUpdate::Input);
    }
    return access->SetSpecObject(access->GetKey(listName), relation);
}

HRESULT QarZebRelationsToUpdate::Remove(const QarISpecObject_var& relation)
{
    const QarISpecAttrAccess_var access = RootOf(relation);
    const QarISpecAttrKey_var key = access ? access->GetKey(listName) : QarISpecAttrKey_var();
    // Where no list was ever made there is no key, and removing fails.
    return key ? access->RemoveSpecObject(key, relation) : E_FAIL;
}
