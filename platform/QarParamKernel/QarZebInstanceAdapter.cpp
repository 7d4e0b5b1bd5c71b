#include "QarZebInstanceAdapter.h"

#include "QarCallListener.h"
#include "QarIContainer.h"
#include "QarIList.h"
#include "QarISpecObject.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebAttributesTypeImpl.h"
#include "QarZebFoundObjects.h"
#include "QarZebReaders.h"
#include "QarZebValuateParameter.h"

QarIAttributeAccess* QarZebInstanceAdapter::FindAccessor(const QarUnicodeString& name) const
{
    const auto* type = QarZebAttributesTypeImpl::Above(QarTake(Type()));
    const QarDeclaredAttribute* attribute = type ? type->FindDeclared(name) : nullptr;
    return attribute ? attribute->Accessor() : nullptr;
}

QarIInstance* QarZebInstanceAdapter::IsSupporting(const QarIType_var& type) const
{
    QarListValQarIType_var types;
    ListSupportedTypes(types);
    for (const QarIType_var& own : types)
        if (type && own && own->IsaSortOf(type)) return QarGive(QarIInstance_var(Instance()));
    return nullptr;
}

HRESULT QarZebInstanceAdapter::ListSupportedTypes(QarListValQarIType_var& types) const
{
    if (const QarIType_var type = QarTake(Type())) types.Append(type);
    return S_OK;
}

void QarZebInstanceAdapter::AddInstanceListener(const QarIInstanceListener_var& listener)
{
    if (listener && !listeners_.Locate(listener)) listeners_.Append(listener);
}

void QarZebInstanceAdapter::RemoveInstanceListener(const QarIInstanceListener_var& listener)
{
    listeners_.RemoveValue(listener);
}

// Tells those who listen now and still do when their turn comes.
template <class... Declared, class... Given>
void QarZebInstanceAdapter::Advise(HRESULT (QarIInstanceListener::*operation)(const QarIInstance_var&, Declared...),
                                   const Given&... given)
{
    if (!listeners_.Size()) return;
    const QarIInstance_var instance = Instance();
    const QarListVal<QarIInstanceListener_var> listeners = listeners_;
    const auto isStillThere = [&](int place) { // mostly where it was
        return (place <= listeners_.Size() && listeners_[place] == listeners[place]) ||
               listeners_.Locate(listeners[place]);
    };
    QarTellAll all;
    for (int i = 1; i <= listeners.Size(); ++i)
        if (isStillThere(i))
            all.Tell([&] { QarCallListener([&] { ((*listeners[i]).*operation)(instance, given...); }); });
    all.Raise();
}

void QarZebInstanceAdapter::AdviseAttributeChanged(const QarUnicodeString& name, const QarIValue_var& value)
{
    Advise(&QarIInstanceListener::OnAttributeChanged, name, value);
}
void QarZebInstanceAdapter::AdviseDynamicAttributeAdded(const QarUnicodeString& name)
{
    Advise(&QarIInstanceListener::OnDynamicAttributeAdded, name);
}
void QarZebInstanceAdapter::AdviseDynamicAttributeRemoved(const QarUnicodeString& name)
{
    Advise(&QarIInstanceListener::OnDynamicAttributeRemoved, name);
}
void QarZebInstanceAdapter::AdviseDynamicAttributeRenamed(const QarUnicodeString& oldName,
                                                          const QarUnicodeString& newName)
{
    Advise(&QarIInstanceListener::OnDynamicAttributeRenamed, oldName, newName);
}
void QarZebInstanceAdapter::AdviseRemoved() { Advise(&QarIInstanceListener::OnRemoved); }
void QarZebInstanceAdapter::AdviseModification()
{
    QarZebTellReaders(QarISpecObject_var(GetImpl(0)));
    Advise(&QarIInstanceListener::OnModification);
}
void QarZebInstanceAdapter::AdviseTypeChanged() { Advise(&QarIInstanceListener::OnTypeChanged); }
void QarZebInstanceAdapter::AdviseSpecificEvent(const QarIZebSignature_var& event,
                                                const QarListValQarBaseUnknown_var& arguments)
{
    Advise(&QarIInstanceListener::OnSpecificEvent, event, arguments);
}

HRESULT QarZebInstanceAdapter::SetValue(const QarUnicodeString& name, const QarIValue_var& value)
{
    if (QarIAttributeAccess* accessor = FindAccessor(name)) return accessor->WriteAttribute(this, name, value);
    const QarIZebParm_var own = FindOwnAttribute(name), given = value;
    if (!given || QarZebValuateParameter(own, given->Value(), 0).IsError()) return E_FAIL;
    AdviseAttributeChanged(name, value);
    return S_OK;
}

QarIValue* QarZebInstanceAdapter::GetValue(const QarUnicodeString& name) const
{
    QarZebFoundObjects::NoteRead(GetImpl(0));
    if (QarIAttributeAccess* accessor = FindAccessor(name)) return accessor->ReadAttribute(Instance(), name);
    return QarGive(QarIValue_var(FindOwnAttribute(name)));
}

QarIInstance* QarZebInstanceAdapter::GetOwner() const
{
    const QarISpecObject_var feature = GetImpl(0);
    return feature ? QarGive(QarIInstance_var(feature->GetFather())) : nullptr;
}

void QarZebInstanceAdapter::ChangeComponentState(int from, int to)
{
    if (to == outOfMemory) std::exchange(listeners_, {}); // their destructors may ask to be removed
    QarZebBasicAdapter::ChangeComponentState(from, to);
}

QarIValue* QarZebInstanceAdapter::CreateQarIValueFromList(const QarUnicodeString& name,
                                                          const QarListValQarBaseUnknown_var& items)
{
    const QarIList_var list = QarParmDictionary::GetVolatileFactory()->CreateList(name);
    if (!list) return nullptr;
    for (const QarBaseUnknown_var& item : items) list->SetItem(0, item);
    return QarGive(QarIValue_var(list));
}
