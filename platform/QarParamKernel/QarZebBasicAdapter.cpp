/*
 * Gives a feature children, a comment, links and attributes of its own, all stored in attributes
 * of that feature. Children are handled by QarZebChildren under the key from CompAttrKey. Comment
 * and links go through UserInfoPlace for reading and PlaceForUserInfo for writing, so a proxy
 * shows what belongs to its target. Own attributes are parameters, kept in the feature where
 * possible and otherwise in a member of this adapter. Lookups combine them with the attributes of
 * the type, and changes to them are told to the readers and to the instance.
 */
#include "QarZebBasicAdapter.h"

#include "LifeCycleObject.h"
#include "QarIContainer.h"
#include "QarIInstance.h"
#include "QarIProxyObject.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecAttribute.h"
#include "QarISpecObject.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarParmDictionary.h"
#include "QarSpecAttrKey.h"
#include "QarZebAttributesTypeImpl.h"
#include "QarZebChildren.h"
#include "QarZebReaders.h"
#include "QarZebValuateParameter.h"

#include <algorithm>
#include <memory>

namespace
{
// Links of a feature: two lists in the same order.
QarISpecAttrKey_var AddressKey() { return QarSpecAttrKey::Get("_URLs", TCList, TCText); }
// Position i here names the address at position i of the other list, so whoever changes one list
// must change the other at the same position.
QarISpecAttrKey_var NameKey() { return QarSpecAttrKey::Get("_URLNames", TCList, TCText); }

// Attributes of one object live in parameters that the feature owns, and that aren't among its children.
QarISpecAttrKey_var OwnAttributesKey() { return QarSpecAttrKey::Get("_OwnAttributes", TCList, TCComponent); }

// Gives the feature an attribute that its start-up lacks, before the first write.
void AddMissing(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key)
{
    if (!access->HasAttribute(key))
        QarISpecObject_var(access)->AddAttribute(key->GetName(), key->GetKind(), key->GetElementKind());
}

// The position of the text in the list, from 1; 0 when it isn't there.
int Find(const QarISpecAttrAccess_var& access, const QarISpecAttrKey_var& key, const QarUnicodeString& text)
{
    // Without a feature the size is 0, so the result is 0 and callers needn't test `access` before
    // they use the position.
    const int size = access ? access->GetListSize(key) : 0;
    // The first match counts. In a list of a, b, b the text b gives 2.
    for (int i = 1; i <= size; ++i)
        if (access->GetString(key, i) == text) return i;
    return 0;
}
} // namespace

QarIType* QarZebBasicAdapter::Type() const
{
    // The cast is needed because GetType isn't const. QarGive hands the caller a reference, which
    // the methods below take over with QarTake.
    return QarGive(QarIType_var(const_cast<QarZebBasicAdapter*>(this)->GetType()));
}

void QarZebBasicAdapter::Append(const QarISpecObject_var& child)
{
    const QarISpecAttrAccess_var access = GetImpl(0);
    const QarISpecAttrKey_var key = CompAttrKey();
    // A null child adds no attribute, so a feature that gets no children isn't changed.
    if (child && access && key) AddMissing(access, key);
    QarZebChildren(access, key).Append(child);
}

void QarZebBasicAdapter::RemoveChild(const QarISpecObject_var& child)
{
    QarZebChildren(GetImpl(0), CompAttrKey()).Remove(child);
}

void QarZebBasicAdapter::GetDirectChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    QarZebChildren(GetImpl(0), CompAttrKey()).List(interfaceName, children);
}

void QarZebBasicAdapter::GetAllChildren(const char* interfaceName, QarListValQarISpecObject_var& children)
{
    QarZebChildren::ListAll(*this, interfaceName, children);
}

QarIContainer_var QarZebBasicAdapter::GetContainer()
{
    const QarISpecObject_var feature = GetImpl(0);
    return feature ? feature->GetFeatContainer() : QarIContainer_var();
}

void QarZebBasicAdapter::VisitChildren(QarIVisitor* visitor, int recursive)
{
    QarZebChildren::Visit(*this, visitor, recursive);
}

QarISpecAttrKey_var QarZebBasicAdapter::CompAttrKey()
{
    return QarSpecAttrKey::Get("_AttrForLiterals", TCList, TCComponent);
}

QarISpecAttrAccess_var QarZebBasicAdapter::UserInfoPlace() const
{
    const QarISpecAttrAccess_var target = QarTargetOf<QarISpecAttrAccess>(GetImpl(0));
    return target ? target : QarISpecAttrAccess_var(GetImpl(0));
}

QarISpecAttrAccess_var QarZebBasicAdapter::PlaceForUserInfo() const
{
    const QarISpecAttrAccess_var place = UserInfoPlace();
    // UserInfoPlace falls back to the proxy itself when it has no target. Null in that case makes
    // the setters and removers return before they write.
    return QarIProxyObject_var(place) ? QarISpecAttrAccess_var() : place;
}

QarISpecAttrKey_var QarZebBasicAdapter::GetCommentKey(const int& create)
{
    const QarISpecAttrAccess_var access = UserInfoPlace();
    const QarISpecAttrKey_var key = QarSpecAttrKey::Get("_Comment", TCText);
    // Readers pass 0, so asking for a comment doesn't change the feature.
    if (create && access) AddMissing(access, key);
    return key;
}

QarUnicodeString QarZebBasicAdapter::GetComment()
{
    const QarISpecAttrAccess_var access = UserInfoPlace();
    return access ? access->GetString(GetCommentKey(0)) : QarUnicodeString();
}

void QarZebBasicAdapter::SetComment(const QarUnicodeString& comment)
{
    const QarISpecAttrAccess_var access = PlaceForUserInfo();
    // An unchanged comment stops here, so that readers aren't told of a change that is none.
    if (!access || GetComment() == comment) return;
    // The key is made before SetString runs, and making it with 1 adds the attribute if it is
    // missing.
    access->SetString(GetCommentKey(1), comment);
    QarZebTellReaders(QarISpecObject_var(access), QarZebNews::Comment);
}

QarListValQarUnicodeString* QarZebBasicAdapter::GetURLs()
{
    const QarISpecAttrAccess_var access = UserInfoPlace();
    // Without a feature the result is null, not an empty list.
    return access ? access->GetStrings(AddressKey()) : nullptr;
}

QarListValQarUnicodeString* QarZebBasicAdapter::GetNameOfURLs()
{
    const QarISpecAttrAccess_var access = UserInfoPlace();
    return access ? access->GetStrings(NameKey()) : nullptr;
}

QarUnicodeString QarZebBasicAdapter::GetNameOfURL(const QarUnicodeString& url)
{
    const QarISpecAttrAccess_var access = UserInfoPlace();
    const int position = Find(access, AddressKey(), url);
    // A position other than 0 implies that `access` isn't null, since Find gives 0 without one.
    return position ? access->GetString(NameKey(), position) : QarUnicodeString();
}

QarUnicodeString QarZebBasicAdapter::GetURL(const QarUnicodeString& name)
{
    const QarISpecAttrAccess_var access = UserInfoPlace();
    const int position = Find(access, NameKey(), name);
    return position ? access->GetString(AddressKey(), position) : QarUnicodeString();
}

void QarZebBasicAdapter::SetURL(const QarUnicodeString& url, const QarUnicodeString& name, int position)
{
    const QarISpecAttrAccess_var access = PlaceForUserInfo();
    if (!access) return;
    // Both attributes must exist before the first write, so that the address and its name can go
    // in as a pair.
    AddMissing(access, AddressKey());
    AddMissing(access, NameKey());
    access->SetString(AddressKey(), url, position);
    access->SetString(NameKey(), name, position);
}

void QarZebBasicAdapter::RemoveURL(int& position)
{
    const QarISpecAttrAccess_var access = PlaceForUserInfo();
    if (!access) return;
    access->RemoveElement(AddressKey(), position);
    access->RemoveElement(NameKey(), position);
}

void QarZebBasicAdapter::RemoveURL(const QarUnicodeString& url)
{
    int position = Find(UserInfoPlace(), AddressKey(), url);
    RemoveURL(position);
}

void QarZebBasicAdapter::RemoveURLByName(const QarUnicodeString& name)
{
    // A position among the names is also valid for the addresses, as the lists run in parallel.
    // When links share a name, the first one is meant.
    int position = Find(UserInfoPlace(), NameKey(), name);
    RemoveURL(position);
}

std::vector<QarIZebParm_var> QarZebBasicAdapter::OwnAttributes() const
{
    std::vector<QarIZebParm_var> attributes;
    const QarISpecAttrAccess_var feature = GetImpl(0);
    // The list that GetSpecObjects returns belongs to the caller, hence the unique_ptr.
    const std::unique_ptr<QarListValQarISpecObject_var> stored(
        feature ? feature->GetSpecObjects(OwnAttributesKey(), QarIZebParm::ClassName()) : nullptr);
    if (stored) attributes.assign(stored->begin(), stored->end());
    // Stored attributes come first, so FindOwnAttribute meets them before the unstored ones.
    attributes.insert(attributes.end(), unstoredAttributes_.begin(), unstoredAttributes_.end());
    return attributes;
}

QarIZebParm_var QarZebBasicAdapter::FindOwnAttribute(const QarUnicodeString& name) const
{
    for (const QarIZebParm_var& attribute : OwnAttributes())
        if (attribute->InternalRole() == name) return attribute;
    return NULL_var;
}

HRESULT QarZebBasicAdapter::Add(const QarUnicodeString& name, const QarIType_var& type, const QarIValue_var& value, int)
{
    // This also finds attributes of the type, so an own attribute can't take a name that the type
    // declares.
    const std::unique_ptr<QarAttributeInfos> existing(FindByName(name));
    if (existing || !name.GetLengthInChar()) return E_FAIL;
    const QarISpecAttrAccess_var feature = GetImpl(0);
    // An object without a feature has no factory here, and its attribute becomes volatile below.
    const QarIZebParmFactory_var factory = feature ? GetContainer() : QarIContainer_var();
    const QarIZebParm_var stored = factory ? factory->CreateParm(type, name) : QarIZebParm_var();
    // When the document's factory makes no parameter of this type, the volatile one is asked.
    // `stored` stays null then and decides further down where the attribute is kept.
    const QarIZebParm_var attribute = stored ? stored : QarParmDictionary::GetVolatileFactory()->CreateParm(type, name);
    if (!attribute) return E_FAIL;
    // An initial value is taken only if it is itself a parameter. It is set before the attribute
    // is attached, so readers that are told later find it in place.
    if (const QarIZebParm_var given = value) QarZebValuateParameter(attribute, given->Value(), 0);
    if (stored) {
        AddMissing(feature, OwnAttributesKey());
        feature->SetSpecObject(OwnAttributesKey(), stored);
    } else {
        // Nothing but this vector keeps a volatile attribute with the object, so it lasts no
        // longer than the adapter.
        unstoredAttributes_.push_back(attribute);
    }
    QarZebTellReaders(QarISpecObject_var(feature));
    if (const QarIInstance_var instance = GetImpl(0)) instance->AdviseDynamicAttributeAdded(name);
    return S_OK;
}

HRESULT QarZebBasicAdapter::Remove(const QarUnicodeString& name)
{
    const QarIZebParm_var attribute = FindOwnAttribute(name);
    if (!attribute) return E_FAIL;
    // The number of erased elements shows where the attribute was. If it is 1, the attribute was
    // volatile and readers must be told here; if it is 0, the feature keeps it and it has to be
    // deleted.
    if (std::erase(unstoredAttributes_, attribute))
        QarZebTellReaders(QarISpecObject_var(GetImpl(0)));
    else
        QarDelete(attribute); // which tells them
    if (const QarIInstance_var instance = GetImpl(0)) instance->AdviseDynamicAttributeRemoved(name);
    return S_OK;
}

HRESULT QarZebBasicAdapter::Rename(const QarUnicodeString& oldName, const QarUnicodeString& newName)
{
    const std::unique_ptr<QarAttributeInfos> existing(FindByName(newName));
    const QarIZebParm_var attribute = FindOwnAttribute(oldName);
    // All tests come before the change, so a failed call leaves everything as it was. Renaming an
    // attribute to the name it has fails, too, because FindByName finds the attribute itself.
    if (existing || !newName.GetLengthInChar() || !attribute) return E_FAIL;
    attribute->SetInternalRole(newName);
    QarZebTellReaders(QarISpecObject_var(GetImpl(0)));
    if (const QarIInstance_var instance = GetImpl(0)) instance->AdviseDynamicAttributeRenamed(oldName, newName);
    return S_OK;
}

static QarAttributeInfos Describe(const QarIZebParm_var& ownAttribute)
{
    const QarUnicodeString name = ownAttribute->InternalRole();
    // The role is given twice because an own attribute has no separate name for the user.
    // FindByNLSName relies on this.
    QarAttributeInfos description(ownAttribute->Type(), name, name, !ownAttribute->IsReadOnly(), 0, 0, "");
    description.SetDynamic();
    return description;
}

void QarZebBasicAdapter::List(QarListValQarAttributeInfos& attributes, int inherited) const
{
    // `inherited` matters only for the type's part: with 0 the object's own attributes are still
    // listed.
    if (const auto* type = QarZebAttributesTypeImpl::Above(QarTake(Type()))) type->List(attributes, inherited);
    for (const QarIZebParm_var& own : OwnAttributes()) attributes.Append(Describe(own));
}

QarAttributeInfos* QarZebBasicAdapter::FindByName(const QarUnicodeString& name) const
{
    const auto* type = QarZebAttributesTypeImpl::Above(QarTake(Type()));
    if (QarAttributeInfos* declared = type ? type->FindByName(name) : nullptr) return declared;
    const QarIZebParm_var own = FindOwnAttribute(name);
    return own ? new QarAttributeInfos(Describe(own)) : nullptr;
}

QarAttributeInfos* QarZebBasicAdapter::FindByNLSName(const QarUnicodeString& name) const
{
    const auto* type = QarZebAttributesTypeImpl::Above(QarTake(Type()));
    QarAttributeInfos* declared = type ? type->FindByNLSName(name) : nullptr;
    // FindByName is asked only if the object has an own attribute of that name. Otherwise it could
    // answer with a type's attribute by its internal name: with name Length and NLS name Longueur,
    // a search here for Length must give null.
    return declared || !FindOwnAttribute(name) ? declared : FindByName(name);
}

QarUnicodeString QarZebBasicAdapter::Show() const
{
    const QarISpecObject_var feature = GetImpl(0);
    return feature ? feature->GetDisplayName() : QarUnicodeString();
}
