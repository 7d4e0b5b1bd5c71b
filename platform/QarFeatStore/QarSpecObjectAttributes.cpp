#include "QarContainer.h"
#include "QarKnownPlaces.h"
#include "QarSpecAttrKey.h"
#include "QarSpecAttribute.h"
#include "QarSpecNotification.h"
#include "QarSpecObject.h"
#include "QarSpecUpdate.h"
#include "QarUndoHistory.h"

#include <algorithm>

namespace
{
using Feature = QarVar<QarSpecObject>;

// A feature stands for itself, whichever of its parts was given.
QarSpecEntry EntryFor(const QarBaseUnknown_var& object)
{
    if (QarSpecObject* feature = QarSpecObject::Of(object)) return Feature(feature);
    return object && !object->IsNull() ? QarSpecEntry(object) : QarSpecEntry();
}

QarBaseUnknown_var ObjectIn(const QarSpecEntry* entry)
{
    if (!entry) return NULL_var;
    if (const auto* feature = std::get_if<Feature>(entry))
        return (*feature)->IsNull() ? QarBaseUnknown_var() : QarBaseUnknown_var(*feature);
    const auto* object = std::get_if<QarBaseUnknown_var>(entry);
    return object && !(*object)->IsNull() ? *object : NULL_var;
}
} // namespace

// Declarations

const QarSpecObject::Attribute* QarSpecObject::Find(const QarISpecAttrKey* key) const
{
    for (const Attribute& attribute : attributes_)
        if (attribute.key == key) return attribute.isRemoved ? nullptr : &attribute;
    return startUp_ ? startUp_->Find(key) : nullptr;
}

QarSpecObject::Attribute& QarSpecObject::Own(QarISpecAttrKey* key)
{
    ++version_;
    for (Attribute& attribute : attributes_)
        if (attribute.key == key) return attribute;
    const bool isList = key->GetKind() == TCList;
    const int kind = isList ? key->GetElementKind() : key->GetKind();
    Attribute own{key, static_cast<std::uint8_t>(kind), isList, true, 0, madeIn_, {}};
    if (const Attribute* inherited = startUp_ ? startUp_->Find(key) : nullptr) {
        own.isRemoved = false;
        own.quality = inherited->quality;
        own.value = inherited->value.Copy();
        mayHaveOutputs_ |= startUp_->mayHaveOutputs_;
    }
    constexpr std::size_t usual = 4; // growing one by one would take memory several times
    if (attributes_.empty()) attributes_.reserve(usual);
    return attributes_.emplace_back(std::move(own));
}

void QarSpecObject::Declare(const QarISpecAttrKey_var& key, int quality, QarSpecValue initial)
{
    Attribute& attribute = Own(key);
    attribute.isRemoved = false;
    attribute.quality = static_cast<std::uint8_t>(quality);
    attribute.value = std::move(initial);
}

void QarSpecObject::DeclareLike(const QarSpecObject& other)
{
    for (const Attribute& attribute : other.attributes_)
        Declare(attribute.key, attribute.quality, attribute.value.Copy());
}

QarISpecAttrKey_var QarSpecObject::GetKey(const QarUnicodeString& name) const
{
    for (const Attribute& attribute : attributes_)
        if (attribute.key->GetName() == name) return attribute.isRemoved ? nullptr : attribute.key;
    return startUp_ ? startUp_->GetKey(name) : NULL_var;
}

QarISpecAttribute_var QarSpecObject::AddAttribute(const QarUnicodeString& name, int kind, int elementKind, int quality)
{
    QarISpecAttrKey_var key = GetKey(name);
    if (!key) {
        if (QarSpecContent::Of(kind == TCList ? elementKind : kind) == QarSpecContent::Unknown) return NULL_var;
        key = QarSpecAttrKey::Get(name, kind, elementKind);
        Change(QarSpecChange::Declaration{key, true, quality});
    }
    return QarMake<QarSpecAttribute>(this, key);
}

void QarSpecObject::Require(const QarISpecAttrKey_var& key)
{
    if (!HasAttribute(key)) AddAttribute(key->GetName(), key->GetKind(), key->GetElementKind());
}

void QarSpecObject::RemoveAttribute(const QarUnicodeString& name)
{
    const QarISpecAttrKey_var key = GetKey(name);
    if (!key) return;
    ClearValue(key);
    Change(QarSpecChange::Declaration{key, false, 0});
}

QarListValQarBaseUnknown_var* QarSpecObject::ListAttributes() const
{
    auto* list = new QarListValQarBaseUnknown_var;
    const auto append = [&](const Attribute& attribute) {
        list->Append(QarMake<QarSpecAttribute>(QarISpecObject_var(this), attribute.key));
    };
    if (startUp_)
        for (const Attribute& attribute : startUp_->attributes_)
            if (Find(attribute.key)) append(attribute);
    for (const Attribute& attribute : attributes_)
        if (!attribute.isRemoved && !(startUp_ && startUp_->Find(attribute.key))) append(attribute);
    return list;
}

QarListValQarBaseUnknown_var* QarSpecObject::InverseAttrLink(const char*, const QarUnicodeString& attribute,
                                                             const QarUnicodeString&)
{
    auto* list = new QarListValQarBaseUnknown_var;
    references_.ForEach([&](const QarIncomingReferences::Reference& reference) {
        if (reference.key->GetName() == attribute)
            list->Append(QarMake<QarSpecAttribute>(QarISpecObject_var(reference.owner), reference.key));
    });
    return list;
}

int QarSpecObject::GetQuality(const QarISpecAttrKey_var& key) const
{
    const Attribute* attribute = Find(key);
    return attribute ? attribute->quality : 0;
}

void QarSpecObject::SetQuality(const QarISpecAttrKey_var& key, int quality)
{
    const Attribute* attribute = Find(key);
    if (!attribute || attribute->quality == quality) return;
    Change(QarSpecChange::Declaration{key, true, quality});
    for (const Feature& feature : Find(key)->value.Features()) Touched(key, feature);
}

// Reading

int QarSpecObject::GetListSize(const QarISpecAttrKey_var& key) const
{
    const Attribute* attribute = Find(key);
    return attribute ? attribute->value.Size() : 0;
}

int QarSpecObject::CountResolved(const QarISpecAttrKey_var& key) const
{
    const Attribute* attribute = Find(key);
    int resolved = 0;
    if (attribute) attribute->value.ForEach([&](const QarSpecEntry& entry) { resolved += !!ObjectIn(&entry); });
    return resolved;
}

QarVar<QarSpecObject> QarSpecObject::Referred(const QarISpecAttrKey_var& key, int index) const
{
    const QarSpecEntry* entry = Read(key, index);
    const auto* feature = entry ? std::get_if<Feature>(entry) : nullptr;
    return feature ? *feature : Feature();
}

const QarSpecEntry* QarSpecObject::Read(const QarISpecAttrKey* key, int index) const
{
    const Attribute* attribute = Find(key);
    return attribute ? attribute->value.Find(attribute->isList ? index - 1 : 0) : nullptr;
}

template <class Value>
Value QarSpecObject::Read(const QarISpecAttrKey_var& key, int index) const
{
    const QarSpecEntry* entry = Read(key, index);
    const Value* value = entry ? std::get_if<Value>(entry) : nullptr;
    return value ? *value : Value();
}

QarUnicodeString QarSpecObject::GetString(const QarISpecAttrKey_var& key, int index) const
{
    return Read<QarUnicodeString>(key, index);
}
int QarSpecObject::GetInteger(const QarISpecAttrKey_var& key, int index) const { return Read<int>(key, index); }
double QarSpecObject::GetReal(const QarISpecAttrKey_var& key, int index) const { return Read<double>(key, index); }
int QarSpecObject::GetBoolean(const QarISpecAttrKey_var& key, int index) const { return Read<int>(key, index); }

_SEQUENCE_octet QarSpecObject::GetOctets(const QarISpecAttrKey_var& key, int index) const
{
    const QarUnicodeString text = Read<QarUnicodeString>(key, index);
    const char* bytes = text.CastToCharPtr();
    return _SEQUENCE_octet({bytes, bytes + text.GetLengthInByte()});
}

QarISpecObject_var QarSpecObject::GetSpecObject(const QarISpecAttrKey_var& key, int index) const
{
    const QarSpecEntry* entry = Read(key, index);
    const auto* feature = entry ? std::get_if<Feature>(entry) : nullptr;
    if (feature) return AsInterface(*feature);
    return ObjectIn(entry);
}
QarBaseUnknown_var QarSpecObject::GetObject(const QarISpecAttrKey_var& key, int index) const
{
    return ObjectIn(Read(key, index));
}

QarListValQarUnicodeString* QarSpecObject::GetStrings(const QarISpecAttrKey_var& key) const
{
    const Attribute* attribute = Find(key);
    if (!attribute || QarSpecContent::Of(attribute->kind) != QarSpecContent::Text || !attribute->value.Size())
        return nullptr;
    auto* list = new QarListValQarUnicodeString;
    attribute->value.ForEach([&](const QarSpecEntry& entry) { list->Append(std::get<QarUnicodeString>(entry)); });
    return list;
}

QarListValQarISpecObject_var* QarSpecObject::GetSpecObjects(const QarISpecAttrKey_var& key,
                                                            const char* interfaceName) const
{
    const Attribute* attribute = Find(key);
    if (!attribute || QarSpecContent::Of(attribute->kind) != QarSpecContent::Object || !attribute->value.Size())
        return nullptr;
    const IID id(interfaceName ? interfaceName : "");
    auto* list = new QarListValQarISpecObject_var;
    attribute->value.ForEach([&](const QarSpecEntry& entry) {
        const QarISpecObject_var feature = ObjectIn(&entry);
        if (feature && (!interfaceName || feature->FindInterface(id))) list->Append(feature);
    });
    return list;
}

int QarSpecObject::Locate(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& object) const
{
    const Attribute* attribute = Find(key);
    if (!attribute || !object) return 0;
    const QarSpecObject* feature = Of(object);
    if (IsChild(feature, key)) return LocateChild(*feature, key) + 1;
    const auto isObject = [&](const QarSpecEntry& entry) {
        const auto* other = feature ? std::get_if<Feature>(&entry) : nullptr;
        return other ? static_cast<QarSpecObject*>(*other) == feature : ObjectIn(&entry) == object;
    };
    if (const QarSpecList* list = attribute->value.GetList()) return list->Locate(isObject) + 1;
    return attribute->value.Size() && isObject(*attribute->value.Find(0));
}

// Writing

void QarSpecObject::Refer(const QarISpecAttrKey_var& key, const QarVar<QarSpecObject>& feature)
{
    Require(key);
    Write(key, QarSpecEntry(feature), 0);
}

// Appends, replaces, or does nothing, as the index says.
HRESULT QarSpecObject::Write(const QarISpecAttrKey_var& key, QarSpecEntry entry, int index)
{
    const Attribute* attribute = Find(key);
    const int size = attribute->value.Size();
    const Feature written = std::holds_alternative<Feature>(entry) ? std::get<Feature>(entry) : Feature();
    if (!attribute->isList)
        Change(QarSpecChange::Value{key, std::move(entry)});
    else if (index == 0 || index == size + 1)
        Change(QarSpecChange::ListEdit{key, size, true, std::move(entry)});
    else if (index > 0 && index <= size)
        Change(QarSpecChange::Entry{key, index - 1, std::move(entry)});
    else
        return S_OK;
    Touched(key, written);
    return S_OK;
}

HRESULT QarSpecObject::WriteValue(const QarISpecAttrKey_var& key, QarSpecEntry entry, int index)
{
    const Attribute* attribute = Find(key);
    const bool fits = attribute && QarSpecContent::Of(attribute->kind) == static_cast<int>(entry.index());
    return fits ? Write(key, std::move(entry), index) : E_FAIL;
}

HRESULT QarSpecObject::SetString(const QarISpecAttrKey_var& key, const QarUnicodeString& value, int index)
{
    return WriteValue(key, value, index);
}
HRESULT QarSpecObject::SetInteger(const QarISpecAttrKey_var& key, int value, int index)
{
    return WriteValue(key, value, index);
}
HRESULT QarSpecObject::SetReal(const QarISpecAttrKey_var& key, double value, int index)
{
    return WriteValue(key, value, index);
}
bool QarSpecObject::OverwriteReal(const QarISpecAttrKey* key, double value)
{
    // The value of a parameter is the last of its attributes.
    const auto own = std::ranges::find(attributes_.rbegin(), attributes_.rend(), key, &Attribute::key);
    double* number = own == attributes_.rend() || own->quality || own->isList ? nullptr : own->value.FindReal();
    if (!number) return false;
    if (QarUndoHistory* history = History()) history->KeepNumber(*this, *own);
    ++version_;
    *number = value;
    return true;
}

HRESULT QarSpecObject::SetBoolean(const QarISpecAttrKey_var& key, int value, int index)
{
    return WriteValue(key, value != 0 ? 1 : 0, index);
}
HRESULT QarSpecObject::SetOctets(const QarISpecAttrKey_var& key, const _SEQUENCE_octet& value, int index)
{
    const std::string_view bytes(reinterpret_cast<const char*>(value.data()), value.length());
    return WriteValue(key, QarUnicodeString(bytes), index);
}
HRESULT QarSpecObject::SetSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& value, int index)
{
    return SetObject(key, value, index);
}

HRESULT QarSpecObject::SetObject(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& value, int index)
{
    const Attribute* attribute = Find(key);
    if (!attribute || QarSpecContent::Of(attribute->kind) != QarSpecContent::Object) return E_FAIL;
    if (attribute->kind == TCComponent) return StoreComponent(key, value, index);
    return Write(key, EntryFor(value), index);
}

HRESULT QarSpecObject::StoreComponent(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& value, int index)
{
    const bool isList = Find(key)->isList;
    if (isList && (index < 0 || index > GetListSize(key) + 1)) return S_OK;
    const QarBaseUnknown_var old = GetObject(key, index);
    if (old && old == value) return S_OK;

    QarSpecObject* child = Of(value);
    if (child && !isList && child->father_) child = nullptr; // lies elsewhere, and is only referred to
    const bool hasNewFather = child && child->father_ != this;
    if (child) {
        if (!CanHold(child)) return E_FAIL;
        const int former = IsChild(child, key) ? LocateChild(*child, key) + 1 : 0;
        child->LeaveFather();
        if (former && index > former) --index;
        child->placeInFather_ = index ? index - 1 : GetListSize(key);
        child->Change(QarSpecChange::Father{this, key});
    }
    const HRESULT status = Write(key, EntryFor(value), index);
    DeleteIfChild(Of(old), key);
    if (hasNewFather) QarTellListeners<QarSetFatherNotification>(*child, *child);
    return status;
}

// Deletes a feature that was taken out of the attribute, if it was a child there.
void QarSpecObject::DeleteIfChild(QarSpecObject* feature, const QarISpecAttrKey* key)
{
    if (!IsChild(feature, key)) return;
    struct TakenOut {
        explicit TakenOut(bool& flag) : isTakenOut(flag) { isTakenOut = true; }
        TakenOut(const TakenOut&) = delete;
        ~TakenOut() { isTakenOut = false; }
        bool& isTakenOut;
    };
    const TakenOut takenOut(feature->isTakenOut_);
    feature->Delete();
}

HRESULT QarSpecObject::SetStrings(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& values)
{
    const Attribute* attribute = Find(key);
    if (!attribute || !attribute->isList || QarSpecContent::Of(attribute->kind) != QarSpecContent::Text) return E_FAIL;
    QarSpecValue value;
    for (const QarUnicodeString& text : values) value.Insert(value.Size(), text);
    Change(QarSpecChange::Value{key, std::move(value)});
    Touched(key);
    return S_OK;
}

void QarSpecObject::ClearValue(const QarISpecAttrKey_var& key)
{
    if (!GetListSize(key)) return;
    const std::vector<Feature> former = Find(key)->value.Features();
    Change(QarSpecChange::Value{key, {}});
    for (const Feature& feature : former) DeleteIfChild(feature, key);
    Touched(key);
}

HRESULT QarSpecObject::RemoveElement(const QarISpecAttrKey_var& key, int index)
{
    const Attribute* attribute = Find(key);
    if (!attribute) return E_FAIL;
    if (index < 1 || index > attribute->value.Size()) return S_OK;
    const QarBaseUnknown_var removed = attribute->kind == TCComponent ? GetObject(key, index) : NULL_var;
    if (attribute->isList)
        Change(QarSpecChange::ListEdit{key, index - 1, false, {}});
    else
        Change(QarSpecChange::Value{key, {}});
    DeleteIfChild(Of(removed), key);
    Touched(key);
    return S_OK;
}

HRESULT QarSpecObject::RemoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int keep)
{
    QarSpecObject* feature = Of(object);
    if (keep && IsChild(feature, key)) {
        feature->LeaveFather();
        return S_OK;
    }
    return RemoveElement(key, Locate(key, object));
}

void QarSpecObject::MoveElement(const QarISpecAttrKey_var& key, int from, int to)
{
    const Attribute* attribute = Find(key);
    const auto isPlace = [&](int index) { return index >= 1 && index <= attribute->value.Size(); };
    if (!attribute || !attribute->isList || !isPlace(from) || !isPlace(to) || from == to) return;
    const QarSpecEntry entry = *Read(key, from);
    Change(QarSpecChange::ListEdit{key, from - 1, false, {}});
    Change(QarSpecChange::ListEdit{key, to - 1, true, entry});
    if (const auto* feature = std::get_if<QarVar<QarSpecObject>>(&entry)) QarKnownPlaces::Change(**feature);
    Touched(key);
}

void QarSpecObject::MoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int index)
{
    MoveElement(key, Locate(key, object), index + 1);
}

// The attribute has changed. If it names inputs, this feature is outdated; if outputs, the one that was written there.
void QarSpecObject::Touched(const QarISpecAttrKey* key, QarSpecObject* written)
{
    const Attribute* attribute = Find(key);
    if (attribute && attribute->quality == QarSpecUpdate::Input) QarSpecUpdate::Mark(*this);
    if (attribute && attribute->quality == QarSpecUpdate::Output && written && !written->IsNull())
        QarSpecUpdate::Mark(*written);
}

// Changes

QarSpecObject* QarSpecObject::Target(QarSpecEntry& entry)
{
    auto* feature = std::get_if<Feature>(&entry);
    if (!feature) return nullptr;
    while ((*feature)->successor_) *feature = Feature((*feature)->successor_);
    return *feature;
}

void QarSpecObject::Link(QarSpecEntry& entry, const Attribute& attribute)
{
    QarSpecObject* feature = Target(entry);
    if (!feature) return;
    feature->references_.Add(this, attribute.key, attribute.quality);
    NoteDocumentLink(*feature);
}

void QarSpecObject::Unlink(const QarSpecEntry& entry, QarISpecAttrKey* key)
{
    const auto* feature = std::get_if<Feature>(&entry);
    if (!feature) return;
    (*feature)->references_.Remove(this, key);
    NoteDocumentLink(**feature);
}

void QarSpecObject::TakeReferencesTo(QarSpecObject& other)
{
    other.successor_ = this;
    std::vector<QarIncomingReferences::Reference> references;
    other.references_.ForEach([&](const auto& reference) { references.push_back(reference); });
    for (const QarIncomingReferences::Reference& reference : references) {
        QarSpecObject* owner = reference.owner;
        const QarSpecValue& value = owner->Own(reference.key).value;
        for (int i = 0; i < value.Size(); ++i) {
            const auto* feature = std::get_if<Feature>(value.Find(i));
            if (!feature || static_cast<QarSpecObject*>(*feature) != &other) continue;
            QarSpecChange change = QarSpecChange::Entry{reference.key, i, Feature(this)};
            owner->Exchange(change);
        }
        owner->Touched(reference.key, this);
    }
}

void QarSpecObject::NoteDocumentLink(const QarSpecObject& other) const
{
    if (container_ == other.container_ || !container_ || !other.container_) return;
    if (container_->GetDocument() != other.container_->GetDocument()) ++documentLinks_;
}

void QarSpecObject::NoteDocumentLinks() const
{
    for (const Attribute& attribute : attributes_)
        attribute.value.ForEachFeature([&](const QarSpecObject& feature) { NoteDocumentLink(feature); });
    references_.ForEach([&](const QarIncomingReferences::Reference& reference) { NoteDocumentLink(*reference.owner); });
}

void QarSpecObject::Put(QarSpecChange::Value& change)
{
    Attribute& attribute = Own(change.key);
    std::swap(attribute.value, change.value);
    attribute.value.ForEach([&](QarSpecEntry& entry) { Link(entry, attribute); });
    change.value.ForEach([&](const QarSpecEntry& entry) { Unlink(entry, change.key); }); // last: some may have stayed
}

void QarSpecObject::Put(QarSpecChange::Entry& change)
{
    Attribute& attribute = Own(change.key);
    attribute.value.Exchange(change.index, change.entry);
    Unlink(change.entry, change.key);
    Link(*attribute.value.Find(change.index), attribute);
}

void QarSpecObject::Put(QarSpecChange::ListEdit& change)
{
    Attribute& attribute = Own(change.key);
    if (change.comes) {
        Link(change.entry, attribute);
        attribute.value.Insert(change.index, std::exchange(change.entry, {}));
    } else {
        change.entry = attribute.value.Take(change.index);
        Unlink(change.entry, change.key);
    }
    change.comes = !change.comes;
}

void QarSpecObject::Put(QarSpecChange::Declaration& change)
{
    Attribute& attribute = Own(change.key);
    const bool had = !attribute.isRemoved;
    attribute.isRemoved = !change.has;
    change.has = had;
    change.quality = std::exchange(attribute.quality, static_cast<std::uint8_t>(change.quality));
    attribute.value.ForEachFeature(
        [&](QarSpecObject& feature) { feature.references_.SetQuality(this, change.key, attribute.quality); });
}
