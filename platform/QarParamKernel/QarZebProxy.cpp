#include "QarZebProxy.h"

#include "QarCallbackManager.h"
#include "QarIList.h"
#include "QarIParmValuator.h"
#include "QarKnownNames.h"
#include "QarParmNotification.h"
#include "QarSession.h"
#include "QarSpecAttrKey.h"
#include "QarSpecUpdate.h"
#include "QarZebValuePlaces.h"
#include "QarZebValueServices.h"

#include <algorithm>

const char* const QarZebProxy::lateType = "ParameterProxy";
QAR_EXTENSION(QarZebProxy, QarZebProxy::lateType);

const QarISpecAttrKey_var& QarZebProxy::TargetKey()
{
    static const auto& key = *new QarISpecAttrKey_var(QarSpecAttrKey::Get("target", TCLink));
    return key;
}

// The target

// No proxy stands for another one, which might lead back to it in a damaged document.
QarIZebParm_var QarZebProxy::Target() const
{
    const QarSpecObject* own = QarSpecObject::Of(this);
    const QarBaseUnknown_var target = own ? own->GetObject(TargetKey()) : QarBaseUnknown_var();
    return QarIProxyObject_var(target) ? NULL_var : QarIZebParm_var(target);
}

HRESULT QarZebProxy::GetTarget(const IID& id, void** target)
{
    *target = nullptr;
    const QarIZebParm_var found = Target();
    return found ? found->QueryInterface(id, target) : E_FAIL;
}

void QarZebProxy::ChangeComponentState(int from, int to)
{
    if (to != inMemory) ShowOwn(); // handles on the proxy may outlive the target
    QarZebParmAdapter::ChangeComponentState(from, to);
    if (to == inMemory) ShowTarget();
}

// Also called when the target was deleted and has come back, or the other way round. The user has seen to that himself.
void QarZebProxy::AttributesChanged()
{
    const QarIZebParm_var target = Target();
    if (IsTargetDeleted()) SetDeletionKnown(true);
    if (!target == follows_) return TargetMoved(); // the relation that drives it has to take it again
    Follow(target);
}

void QarZebProxy::TargetMoved()
{
    const QarIZebParm_var target = Target();
    if (!target != follows_) return TellOfMissedDeletion();
    ShowTarget();
    QarEventTable::Dispatch(this, target ? GetLoadNotification() : GetUnloadNotification(), nullptr);
}

// Deletion of the target

bool QarZebProxy::IsTargetDeleted() const
{
    if (IsDeletionKnown()) return true; // also while the document is closed
    const QarVar<QarSpecObject> target = QarSpecObject::Of(this)->Referred(TargetKey());
    return target && target->IsNull() && QarSession::GetPtrSession()->IsMissing(*target);
}

static const QarUnicodeString& DeletionKnown()
{
    static const auto& property = *new QarUnicodeString("IsDeletionKnown");
    return property;
}

bool QarZebProxy::IsDeletionKnown() const
{
    int isKnown = 0;
    QarSpecObject::Of(this)->GetProperty(DeletionKnown(), isKnown);
    return isKnown;
}

// This document hasn't changed, so undo doesn't know of it.
void QarZebProxy::SetDeletionKnown(bool isKnown)
{
    if (isKnown == IsDeletionKnown()) return;
    QarSpecChange change = QarSpecChange::Property{DeletionKnown(), isKnown};
    QarSpecObject::Of(this)->Exchange(change);
}

void QarZebProxy::TellOfMissedDeletion()
{
    if (!QarSpecObject::Of(this)) return; // who heard of another one has closed the document
    if (follows_ || IsDeletionKnown() || !IsTargetDeleted()) return;
    SetDeletionKnown(true);
    QarEventTable::Dispatch(this, targetDeletion, nullptr);
}

void QarZebProxy::ShowTarget()
{
    if (const QarIZebParm_var target = Target())
        Follow(target);
    else
        ShowOwn();
}

void QarZebProxy::Follow(const QarIZebParm_var& target)
{
    const bool isBack = !std::exchange(follows_, !!target) && target;
    const QarIZebInst_var kept = isBack ? QarZebParmAdapter::Value() : NULL_var;
    QarZebValuePlaces::Change();
    QarKnownNames::Change(*this);
    QarSpecObject* shown = target ? QarSpecObject::Of(target) : QarSpecObject::Of(this);
    ShowAttributesOf(*shown, follows_);
    if (!target) return;
    SetDeletionKnown(false);
    // The target may have got another value while its document, or this one, was closed. Nobody here has heard of that.
    if (isBack && !QarZebValueServices::RelativeCompare(kept, target->Value())) {
        foundChangeAt_ = QarSession::GetPtrSession()->Changes();
        QarSpecUpdate::FoundChanged(*QarSpecObject::Of(this));
    }
    ::RemoveSubscriberCallbacks(this, target);
    for (const char* event :
         {GetChangeValueNotification(), GetChangeVisuNotification(), GetRenameNotification(), GetDeleteNotification()})
        ::AddCallback(this, target, event, &QarZebProxy::RepeatEvent);
}

// Asks the target: lists don't store their type.
QarIZebType_var QarZebProxy::StoredType() const
{
    const QarIZebParm_var target = follows_ ? Target() : QarIZebParm_var();
    return target ? target->Type() : QarZebParmAdapter::StoredType();
}

void QarZebProxy::RepeatEvent(const char* event, void*, QarNotification* notification, void*, int)
{
    if (event == std::string_view(GetDeleteNotification())) {
        ShowOwn();
        SetDeletionKnown(true);
        for (const char* told : {GetUnloadNotification(), targetDeletion}) QarEventTable::Dispatch(this, told, nullptr);
    } else {
        const auto* told = QarCast<QarParmNotification>(notification);
        Send(event, told ? told->EffectiveChange() : QarZeb::True);
    }
}

void QarZebProxy::ShowOwn()
{
    KeepTarget();
    Follow(NULL_var);
}

static QarSpecValue CopyValue(const QarSpecObject& feature, const QarISpecAttrKey_var& key)
{
    const auto& attributes = feature.OwnAttributes();
    const auto found = std::ranges::find_if(attributes, [&](const auto& attribute) { return attribute.key == key; });
    return found == attributes.end() ? QarSpecValue() : found->value.Copy();
}

// Copies the target's name, value and details, to show them while it isn't there. A deleted one has them as long as an
// undo may bring it back. This document hasn't changed, so undo doesn't know of it.
void QarZebProxy::KeepTarget()
{
    const QarVar<QarSpecObject> target = QarSpecObject::Of(this)->Referred(TargetKey());
    const QarIZebParm_var parameter = Target();
    if (parameter || (target && !target->OwnAttributes().empty()))
        Keep(*target, parameter ? parameter->Type() : QarIZebType_var());
}

void QarZebProxy::Keep(const QarSpecObject& shown, const QarIZebType_var& type)
{
    QarSpecObject& own = *QarSpecObject::Of(this);
    const auto put = [&](QarSpecChange change) { own.Exchange(change); };
    put(QarSpecChange::Name{shown.GetName()});
    put(QarSpecChange::DisplayName{shown.GivenName()});
    for (const QarISpecAttrKey_var& key : ShownKeys()) {
        QarSpecValue value = CopyValue(shown, key);
        const bool isListType = !value.Size() && key == ShownKeys().front(); // lists don't store it
        if (isListType && type) value = QarSpecValue(type->Name());
        if (!value.Size() && (isListType || !own.HasValue(key))) continue;
        if (!own.HasAttribute(key)) put(QarSpecChange::Declaration{key, true, QarSpecUpdate::Neutral});
        put(QarSpecChange::Value{key, std::move(value)});
    }
}

// References to the proxy

HRESULT QarZebProxy::ListPointingObjects(QarListValQarBaseUnknown_var& objects)
{
    const QarSpecObject* own = QarSpecObject::Of(this);
    if (!own) return E_FAIL;
    own->References().ForEach(
        [&](const QarIncomingReferences::Reference& reference) { objects.Append(reference.owner); });
    return S_OK;
}

namespace
{
const char* const allOwners = "";
} // namespace

int QarZebProxy::CountReference(const QarUnicodeString& owner, int change)
{
    QarSpecObject* own = QarSpecObject::Of(this);
    if (!own) return 0;
    int count = 0, all = 0;
    own->GetProperty(owner, count);
    own->GetProperty(allOwners, all);
    if (count + change < 0) return 0;
    own->SetProperty(owner, count + change);
    own->SetProperty(allOwners, all + change);
    return count + change;
}

// Relations count themselves. A list has only to hold the proxy, also when who put it there is gone.
bool QarZebProxy::IsUsed() const
{
    const QarSpecObject& own = *QarSpecObject::Of(this);
    int all = 0;
    own.GetProperty(allOwners, all);
    bool isUsed = all > 0;
    own.References().ForEach(
        [&](const QarIncomingReferences::Reference& reference) { isUsed = isUsed || QarIList_var(reference.owner); });
    return isUsed;
}

QarUnicodeString QarZebProxy::Pathname(const QarIParmPublisher_var& publisher, QarUnicodeString* rootName) const
{
    const QarIZebParm_var target = Target();
    return target ? target->Pathname(publisher, rootName) : QarZebParmAdapter::Pathname(publisher, rootName);
}

QarUnicodeString QarZebProxy::RelativeName(const QarIParmPublisher_var& publisher) const
{
    const QarIZebParm_var target = Target();
    return target ? target->RelativeName(publisher) : QarZebParmAdapter::RelativeName(publisher);
}

void QarZebProxy::Rename(const QarUnicodeString& name)
{
    if (const QarIZebParm_var target = Target()) target->Rename(name);
}

// Asks the target: what drives it isn't among the attributes that the proxy reads.
QarIParmValuator_var QarZebProxy::Relation() const
{
    const QarIZebParm_var target = Target();
    return target ? target->Relation() : QarIParmValuator_var();
}

void QarZebProxy::SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean strong)
{
    if (const QarIZebParm_var target = Target()) target->SetRelation(valuator, strong);
}
