/*
 * Finds the dialog editor for the type of an instance and remembers both. The type is the one
 * chosen by SelectTypeForEdition, or else the instance's own; hasNoType_ marks that null was
 * chosen, which switches off both lookups.
 */
#include "QarExtIJuxInstanceWithSpecificEdit.h"

#include "QarEnvironment.h"
#include "QarGlobalFunctions.h"
#include "QarIInstance.h"
#include "QarIJuxDialogDictionaryInternal.h"
#include "QarIType.h"

HRESULT QarExtIJuxInstanceWithSpecificEdit::GetSpecificEditor(QarIJuxSpecificTypeEditor_var& editor)
{
    editor = hasNoType_ ? nullptr : editor_.GetComponent();
    if (editor) return S_OK;
    QarIType_var type;
    if (FAILED(RetrieveTypeForEdition(type)) || !type->Name().GetLengthInChar()) return E_FAIL;
    const QarIJuxDialogDictionaryInternal_var dialogs = QarGlobalFunctions::GetTypeDictionary();
    // Editors are registered by type name: a type named Length is looked up as "EditWnd_Length".
    if (dialogs) editor = QarTake(dialogs->FindEditor("EditWnd_" + type->Name()));
    if (!editor) return E_FAIL;
    // Read once per process. When the variable is set, the editor isn't remembered and is looked
    // up at each call.
    static const bool isFoundAnew = QarGetEnv("QarYib_RecomputeSpecializedEditor") != nullptr;
    if (!isFoundAnew) editor_ = QarBaseUnknown_var(editor);
    return S_OK;
}

HRESULT QarExtIJuxInstanceWithSpecificEdit::RetrieveTypeForEdition(QarIType_var& type)
{
    type = hasNoType_ ? nullptr : type_.GetComponent();
    const QarIInstance_var instance = this;
    if (!type && !hasNoType_ && instance) type = QarTake(instance->Type());
    type_ = QarBaseUnknown_var(type);
    return type ? S_OK : E_FAIL;
}

HRESULT QarExtIJuxInstanceWithSpecificEdit::SelectTypeForEdition(const QarIType_var& type)
{
    if (type && type == type_.GetComponent()) return S_FALSE;
    const QarIInstance_var instance = this;
    // A type other than null needs an instance that supports it; null is accepted without one.
    if (type && (!instance || !QarTake(instance->IsSupporting(type)))) return E_FAIL;
    type_ = QarBaseUnknown_var(type);
    hasNoType_ = !type;
    return S_OK;
}
