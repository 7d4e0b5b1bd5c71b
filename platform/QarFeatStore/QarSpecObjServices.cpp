/*
 * Answers questions about the type and the removal of a feature, and keeps inputs from other
 * documents in a list attribute of the root. The name of that list begins with "~", so a copy of
 * the root doesn't get it.
 */
#include "QarSpecObjServices.h"

#include "QarDocument.h"
#include "QarISpecAttribute.h"
#include "QarMetaClass.h"
#include "QarSpecUpdate.h"
#include "QarStartUps.h"

namespace
{
constexpr const char* externalInputs = "~externalInputs";
} // namespace

QarISpecObject_var QarSpecObjServices::GetSuperType(const QarISpecObject_var& feature)
{
    // The start-up is looked up by the name of the base class, and the topmost type has no base.
    const QarMetaClass* above = feature ? feature->GetMetaObject()->GetBase() : nullptr;
    return above ? QarISpecObject_var(QarStartUps::Find(above->GetName())) : NULL_var;
}

int QarSpecObjServices::WillBeRemoved(const QarISpecObject_var& feature)
{
    const QarSpecObject* object = QarSpecObject::Of(feature);
    return object && object->WillBeRemoved();
}

int QarSpecObjServices::IsUnderRemoveForCloseContext(const QarISpecObject_var& feature)
{
    QarSpecObject* object = QarSpecObject::Of(feature);
    return object && object->GetDocument() && object->GetDocument()->IsClosing();
}

void QarSpecAddINUpdateExternal(const QarISpecObject_var& root, const QarISpecObject_var& input, int)
{
    if (!root || !input) return;
    const QarISpecAttrAccess_var access = root;
    const QarISpecAttrKey_var key =
        root->AddAttribute(externalInputs, TCList, TCReference, QarSpecUpdate::Input)->GetKey();
    // Added only if Locate doesn't find it, so the same input given twice makes one entry.
    if (!access->Locate(key, input)) access->SetSpecObject(key, input);
}

void QarSpecRemoveINExternal(const QarISpecObject_var& root, const QarISpecObject_var& input)
{
    if (!root) return;
    const QarISpecAttrAccess_var access = root;
    access->RemoveSpecObject(access->GetKey(externalInputs), input);
}
