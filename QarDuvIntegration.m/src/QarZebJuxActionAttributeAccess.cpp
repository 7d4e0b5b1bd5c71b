#include "QarIJuxAction.h"
#include "QarISpecAttrAccess.h"
#include "QarZebAttributeAccess.h"
#include "QarZebKnowledgeInstances.h"
#include "QarZebRelationFeat.h"
#include "QarZebSpecKeys.h"

// The text of an action, with a1, a2 and so on for the parameters of the document, and its signature. A new text counts
// once the signature is written, too, which declares the arguments that the text names.
class QarZebJuxActionAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebJuxActionAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
// Null for what is no action.
QarZebRelationFeat* ActionOf(const QarIInstance_var& object)
{
    const QarIJuxAction_var action = object;
    return action ? QarCast<QarZebRelationFeat>(action->GetImpl()) : nullptr;
}

QarZebJuxActionInstance* InstanceOf(const QarIInstance_var& object)
{
    return ActionOf(object) ? QarCast<QarZebJuxActionInstance>(object->GetImpl()) : nullptr;
}

QarIZebParm_var ReadBody(const QarIInstance_var& object)
{
    QarZebRelationFeat* action = ActionOf(object);
    return action ? QarAttributeValue(action->Numbered().GetBody(), "Body") : NULL_var;
}

HRESULT WriteBody(const QarIInstance_var& object, const QarIValue_var& value)
{
    QarZebJuxActionInstance* instance = InstanceOf(object);
    return instance ? QarWithText(value, [&](const QarUnicodeString& text) { instance->newBody = text; }) : E_FAIL;
}

QarIZebParm_var ReadSignature(const QarIInstance_var& object)
{
    if (!ActionOf(object)) return NULL_var;
    return QarAttributeValue(QarISpecAttrAccess_var(object)->GetString(QARZEB_SPECKEY_signature));
}

HRESULT WriteSignature(const QarIInstance_var& object, const QarIValue_var& value)
{
    QarZebJuxActionInstance* instance = InstanceOf(object);
    QarUnicodeString signature;
    const HRESULT status = instance ? value->AsString(signature) : E_FAIL;
    if (FAILED(status)) return status;
    QarZebRelationFeat& action = *ActionOf(object);
    QarListValQarBaseUnknown_var parameters;
    for (const auto& argument : action.Numbered().GetArguments()) parameters.Append(argument.parameter);
    const QarUnicodeString body = instance->newBody.value_or(action.Numbered().GetBody());
    const HRESULT taken = QarTakeText([&] {
        const QarIJuxAction_var changed = object;
        if (!changed->ModifyAction(&parameters, signature, body, action.Root(), QarZeb::False)) return false;
        action.CheckMagnitude(); // units that don't fit don't make it invalid
        return true;
    });
    if (SUCCEEDED(taken)) instance->newBody.reset();
    return taken;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebJuxActionAttributeAccess::GetAttributes() const
{
    static constexpr Attribute attributes[] = {
        {"Body", ReadBody, WriteBody, true},
        {"Signature", ReadSignature, WriteSignature, true},
    };
    return attributes;
}
