#include "QarZebBasicAdapter.h"

#include "QarGlobalFunctions2.h"
#include "QarIContainer.h"
#include "QarIInstance.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"
#include "QarIVisitor.h"
#include "QarIZebType.h"
#include "QarSpecAttrKey.h"

#include <memory>

namespace
{
// Links of a feature: two lists in the same order.
QarISpecAttrKey_var AddressKey() { return QarSpecAttrKey::Get("_URLs", TCList, TCText); }
QarISpecAttrKey_var NameKey() { return QarSpecAttrKey::Get("_URLNames", TCList, TCText); }

// Attributes of the adapter's own come to a feature with the first write.
void AddMissing(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key)
{
    if (!access->HasAttribute(key))
        QarISpecObject_var(access)->AddAttribute(key->GetName(), key->GetKind(), key->GetElementKind());
}

// From 1, 0 when absent.
int Find(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key, const QarUnicodeString& text)
{
    const int size = access ? access->GetListSize(key) : 0;
    for (int i = 1; i <= size; ++i)
        if (access->GetString(key, i) == text) return i;
    return 0;
}

void AdviseModification(const QarIInstance_var& instance)
{
    if (instance) instance->AdviseModification();
}

// Attributes of the nearest type above that has some.
QarIAttributesDescription_var Description(QarIType_var type)
{
    while (type && !QarIAttributesDescription_var(type)) type = QarTake(type->SuperType());
    return type;
}
} // namespace

QarIType* QarZebBasicAdapter::Type() const
{
    return QarGive(QarIType_var(const_cast<QarZebBasicAdapter*>(this)->GetType()));
}

void QarZebBasicAdapter::Append(const QarISpecObject_var& child)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = CompAttrKey();
    if (!child || !access || !key) return;
    AddMissing(access, key);
    if (FAILED(access->SetSpecObject(key, child))) return;
    if (const QarIJuxNamingManager_var names = QarGlobalFunctions2::GetNamingManager()) names->MarkToRecompute(child);
    AdviseModification(access);
}

void QarZebBasicAdapter::RemoveChild(const QarISpecObject_var& child)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = CompAttrKey();
    if (!child || !access || !access->Locate(key, child)) return;
    access->RemoveSpecObject(key, child);
    AdviseModification(access);
}

void QarZebBasicAdapter::GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    if (!access) return;
    const std::unique_ptr<QarListValQarISpecObject_var> found(access->GetSpecObjects(CompAttrKey(), interfaceName));
    if (!found) return;
    for (const QarISpecObject_var& child : *found) children.Append(child);
}

void QarZebBasicAdapter::GetAllChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    GetDirectChildren(interfaceName, children);
    QarListValQarISpecObject_var direct;
    GetDirectChildren(nullptr, direct);
    for (const QarIParmPublisher_var publisher : direct)
        if (publisher) publisher->GetAllChildren(interfaceName, children);
}

QarIContainer_var QarZebBasicAdapter::GetContainer()
{
    const QarISpecObject_var feature = GetImpl(0);
    return feature ? feature->GetFeatContainer() : QarIContainer_var();
}

void QarZebBasicAdapter::VisitChildren(QarIVisitor* visitor, int recursive)
{
    if (!visitor) return;
    QarListValQarISpecObject_var children;
    GetDirectChildren(nullptr, children);
    for (const QarISpecObject_var& child : children)
        if (FAILED(visitor->Visit(child))) return;
    if (!recursive) return;
    for (const QarIParmPublisher_var publisher : children)
        if (publisher && SUCCEEDED(visitor->VisitPublisherForRecursion(publisher)))
            publisher->VisitChildren(visitor, recursive);
}

QarISpecAttrKey_var QarZebBasicAdapter::CompAttrKey()
{
    return QarSpecAttrKey::Get("_AttrForLiterals", TCList, TCComponent);
}

QarISpecAttrKey_var QarZebBasicAdapter::GetCommentKey(const int& create)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = QarSpecAttrKey::Get("_Comment", TCText);
    if (create && access) AddMissing(access, key);
    return key;
}

QarUnicodeString QarZebBasicAdapter::GetComment()
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    return access ? access->GetString(GetCommentKey(0)) : QarUnicodeString();
}

void QarZebBasicAdapter::SetComment(const QarUnicodeString& comment)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    if (access) access->SetString(GetCommentKey(1), comment);
}

QarListValQarUnicodeString* QarZebBasicAdapter::GetURLs()
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    return access ? access->GetStrings(AddressKey()) : nullptr;
}

QarListValQarUnicodeString* QarZebBasicAdapter::GetNameOfURLs()
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    return access ? access->GetStrings(NameKey()) : nullptr;
}

QarUnicodeString QarZebBasicAdapter::GetNameOfURL(const QarUnicodeString& url)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const int position = Find(access, AddressKey(), url);
    return position ? access->GetString(NameKey(), position) : QarUnicodeString();
}

QarUnicodeString QarZebBasicAdapter::GetURL(const QarUnicodeString& name)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const int position = Find(access, NameKey(), name);
    return position ? access->GetString(AddressKey(), position) : QarUnicodeString();
}

void QarZebBasicAdapter::SetURL(const QarUnicodeString& url, const QarUnicodeString& name, int position)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    if (!access) return;
    AddMissing(access, AddressKey());
    AddMissing(access, NameKey());
    access->SetString(AddressKey(), url, position);
    access->SetString(NameKey(), name, position);
}

void QarZebBasicAdapter::RemoveURL(int& position)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    if (!access) return;
    access->RemoveElement(AddressKey(), position);
    access->RemoveElement(NameKey(), position);
}

void QarZebBasicAdapter::RemoveURL(const QarUnicodeString& url)
{
    int position = Find(GetImpl(0), AddressKey(), url);
    RemoveURL(position);
}

void QarZebBasicAdapter::RemoveURLByName(const QarUnicodeString& name)
{
    int position = Find(GetImpl(0), NameKey(), name);
    RemoveURL(position);
}

void QarZebBasicAdapter::List(QarListValQarAttributeInfos& attributes, int inherited) const
{
    if (const QarIAttributesDescription_var type = Description(QarTake(Type()))) type->List(attributes, inherited);
}

QarAttributeInfos* QarZebBasicAdapter::FindByName(const QarUnicodeString& name) const
{
    const QarIAttributesDescription_var type = Description(QarTake(Type()));
    return type ? type->FindByName(name) : nullptr;
}

QarAttributeInfos* QarZebBasicAdapter::FindByNLSName(const QarUnicodeString& name) const
{
    const QarIAttributesDescription_var type = Description(QarTake(Type()));
    return type ? type->FindByNLSName(name) : nullptr;
}

QarUnicodeString QarZebBasicAdapter::Show() const
{
    const QarISpecObject_var feature = GetImpl(0);
    return feature ? feature->GetDisplayName() : QarUnicodeString();
}
