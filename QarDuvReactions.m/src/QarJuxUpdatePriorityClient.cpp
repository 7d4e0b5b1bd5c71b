/*
 * Keeps the update priority of a client in an integer attribute of its feature, which SetPriority
 * adds before it writes.
 */
#include "QarJuxUpdatePriorityClient.h"

#include "QarISpecAttrAccess.h"
#include "QarISpecAttrKey.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"

static constexpr const char* attribute = "JuxUpdatePriority";

HRESULT QarJuxUpdatePriorityClient::SetPriority(int priority)
{
    const QarISpecObject_var feature = this;
    if (!feature || !feature->AddAttribute(attribute, TCInteger)) return E_FAIL;
    const QarISpecAttrAccess_var attributes = this;
    return attributes->SetInteger(attributes->GetKey(attribute), priority);
}

HRESULT QarJuxUpdatePriorityClient::GetPriority(int& priority)
{
    const QarISpecAttrAccess_var attributes = this;
    const QarISpecAttrKey_var key = attributes ? attributes->GetKey(attribute) : QarISpecAttrKey_var();
    // A feature without the attribute has priority 0, and that is no error.
    priority = key ? attributes->GetInteger(key) : 0;
    return S_OK;
}
