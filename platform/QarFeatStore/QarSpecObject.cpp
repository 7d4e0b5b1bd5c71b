#include "QarSpecObject.h"

#include "QarMetaClass.h"
#include "QarSpecAttrKey.h"
#include "QarSpecAttribute.h"

#include <algorithm>
#include <optional>

namespace
{
QarSpecObject* AsFeature(const QarBaseUnknown_var& object)
{
    return object ? QarCast<QarSpecObject>(object->GetImpl(0)) : nullptr;
}
} // namespace

QarSpecObject::~QarSpecObject()
{
    for (const QarBaseUnknown_var& child : Children()) AsFeature(child)->father_ = nullptr;
}

const char* QarSpecObject::IsA() const { return GetMetaObject()->GetName(); }

int QarSpecObject::IsSubTypeOf(const QarUnicodeString& lateType) const
{
    return GetMetaObject()->IsAKindOf(lateType.CastToCharPtr());
}

QarISpecObject_var QarSpecObject::Instanciate(const QarUnicodeString& name, const QarIContainer_var& container, int)
{
    if (container) return NULL_var; // nothing could be stored there
    const auto made = QarMake<QarSpecObject>(GetMetaObject());
    made->SetName(name);
    made->startUp_ = startUp_ ? startUp_ : QarISpecObject_var(this);
    made->reference_ = this;
    made->attributes_ = attributes_;
    for (Attribute& attribute : made->attributes_) {
        if (attribute.kind != TCComponent) continue;
        for (QarBaseUnknown_var& entry : std::get<Objects>(attribute.values)) {
            if (!IsChild(entry)) continue;
            const QarISpecObject_var child = entry;
            entry = child->Instanciate(child->GetName(), container);
            AsFeature(entry)->father_ = made;
        }
    }
    return made;
}

QarISpecAttribute_var QarSpecObject::AddAttribute(const QarUnicodeString& name, int kind, int elementKind, int quality)
{
    if (const QarISpecAttrKey_var existing = GetKey(name)) return QarMake<QarSpecAttribute>(this, existing);

    Attribute added{
        QarSpecAttrKey::Get(name, kind, elementKind), kind == TCList ? elementKind : kind, kind == TCList, quality, {}};
    switch (added.kind) {
    case TCInteger:
    case TCBoolean:
        break;
    case TCReal:
        added.values = std::vector<double>();
        break;
    case TCText:
        added.values = Texts();
        break;
    case TCReference:
    case TCLink:
    case TCComponent:
        added.values = Objects();
        break;
    default:
        return NULL_var;
    }
    attributes_.push_back(std::move(added));
    return QarMake<QarSpecAttribute>(this, attributes_.back().key);
}

void QarSpecObject::RemoveAttribute(const QarUnicodeString& name)
{
    const QarISpecAttrKey_var key = GetKey(name);
    ClearValue(key);
    std::erase_if(attributes_, [&](const Attribute& attribute) { return attribute.key == key; });
}

QarListValQarBaseUnknown_var* QarSpecObject::ListAttributes() const
{
    auto* list = new QarListValQarBaseUnknown_var;
    for (const Attribute& attribute : attributes_) list->Append(QarMake<QarSpecAttribute>(this, attribute.key));
    return list;
}

HRESULT QarSpecObject::Remove(const QarISpecObject_var& feature, int)
{
    const LifeCycleObject_var removed = feature;
    return removed ? removed->remove(0) : E_FAIL;
}

QarISpecAttrKey_var QarSpecObject::GetKey(const QarUnicodeString& name) const
{
    for (const Attribute& attribute : attributes_)
        if (attribute.key->GetName() == name) return attribute.key;
    return NULL_var;
}

const QarSpecObject::Attribute* QarSpecObject::Find(const QarISpecAttrKey_var& key) const
{
    const auto found = std::ranges::find(attributes_, key, &Attribute::key);
    return found == attributes_.end() ? nullptr : &*found;
}

QarSpecObject::Attribute* QarSpecObject::Find(const QarISpecAttrKey_var& key)
{
    return const_cast<Attribute*>(std::as_const(*this).Find(key));
}

void QarSpecObject::ClearValue(const QarISpecAttrKey_var& key)
{
    Attribute* attribute = Find(key);
    if (!attribute) return;
    const auto former = std::exchange(attribute->values, {});
    std::visit([&]<class Values>(const Values&) { attribute->values = Values(); }, former);
    if (attribute->kind != TCComponent) return;
    for (const QarBaseUnknown_var& object : std::get<Objects>(former)) DeleteIfChild(object);
}

int QarSpecObject::GetQuality(const QarISpecAttrKey_var& key) const
{
    const Attribute* attribute = Find(key);
    return attribute ? attribute->quality : 0;
}

void QarSpecObject::SetQuality(const QarISpecAttrKey_var& key, int quality)
{
    if (Attribute* attribute = Find(key)) attribute->quality = quality;
}

int QarSpecObject::GetListSize(const QarISpecAttrKey_var& key) const
{
    const Attribute* attribute = Find(key);
    return attribute ? std::visit([](const auto& values) { return static_cast<int>(values.size()); }, attribute->values)
                     : 0;
}

template <class Value>
Value QarSpecObject::Read(const QarISpecAttrKey_var& key, int index) const
{
    const Attribute* attribute = Find(key);
    const auto* values = attribute ? std::get_if<std::vector<Value>>(&attribute->values) : nullptr;
    if (!values) return Value();
    const int place = attribute->isList ? index - 1 : 0;
    return place >= 0 && place < static_cast<int>(values->size()) ? (*values)[place] : Value();
}

template <class Value>
HRESULT QarSpecObject::Write(const QarISpecAttrKey_var& key, const Value& value, int index)
{
    Attribute* attribute = Find(key);
    auto* values = attribute ? std::get_if<std::vector<Value>>(&attribute->values) : nullptr;
    if (!values) return E_FAIL;
    const int size = static_cast<int>(values->size());
    if (!attribute->isList)
        values->assign(1, value);
    else if (index == 0 || index == size + 1)
        values->push_back(value);
    else if (index > 0 && index <= size)
        (*values)[index - 1] = value;
    return S_OK;
}

QarUnicodeString QarSpecObject::GetString(const QarISpecAttrKey_var& key, int index) const
{
    return Read<QarUnicodeString>(key, index);
}
HRESULT QarSpecObject::SetString(const QarISpecAttrKey_var& key, const QarUnicodeString& value, int index)
{
    return Write(key, value, index);
}
int QarSpecObject::GetInteger(const QarISpecAttrKey_var& key, int index) const { return Read<int>(key, index); }
HRESULT QarSpecObject::SetInteger(const QarISpecAttrKey_var& key, int value, int index)
{
    return Write(key, value, index);
}
double QarSpecObject::GetReal(const QarISpecAttrKey_var& key, int index) const { return Read<double>(key, index); }
HRESULT QarSpecObject::SetReal(const QarISpecAttrKey_var& key, double value, int index)
{
    return Write(key, value, index);
}
int QarSpecObject::GetBoolean(const QarISpecAttrKey_var& key, int index) const { return Read<int>(key, index); }
HRESULT QarSpecObject::SetBoolean(const QarISpecAttrKey_var& key, int value, int index)
{
    return Write(key, value != 0 ? 1 : 0, index);
}
QarISpecObject_var QarSpecObject::GetSpecObject(const QarISpecAttrKey_var& key, int index) const
{
    return GetObject(key, index);
}
HRESULT QarSpecObject::SetSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& value, int index)
{
    return SetObject(key, value, index);
}
QarBaseUnknown_var QarSpecObject::GetObject(const QarISpecAttrKey_var& key, int index) const
{
    return Read<QarBaseUnknown_var>(key, index);
}

HRESULT QarSpecObject::SetObject(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& value, int index)
{
    const Attribute* attribute = Find(key);
    if (!attribute || attribute->kind != TCComponent) return Write(key, value, index);
    if (attribute->isList && (index < 0 || index > GetListSize(key) + 1)) return S_OK;
    const QarBaseUnknown_var old = GetObject(key, index);
    if (old && old == value) return S_OK;

    QarSpecObject* child = AsFeature(value);
    if (child && (attribute->isList || !child->father_)) {
        if (IsBelow(child)) return E_FAIL;
        const int former = attribute->isList ? Locate(key, value) : 0;
        child->LeaveFather();
        child->father_ = this;
        if (former && index > former) --index;
    }
    const HRESULT status = Write(key, value, index);
    DeleteIfChild(old);
    return status;
}

QarListValQarUnicodeString* QarSpecObject::GetStrings(const QarISpecAttrKey_var& key) const
{
    const Attribute* attribute = Find(key);
    const Texts* texts = attribute ? std::get_if<Texts>(&attribute->values) : nullptr;
    if (!texts || texts->empty()) return nullptr;
    auto* list = new QarListValQarUnicodeString;
    for (const QarUnicodeString& text : *texts) list->Append(text);
    return list;
}

HRESULT QarSpecObject::SetStrings(const QarISpecAttrKey_var& key, const QarListValQarUnicodeString& values)
{
    Attribute* attribute = Find(key);
    Texts* texts = attribute && attribute->isList ? std::get_if<Texts>(&attribute->values) : nullptr;
    if (!texts) return E_FAIL;
    texts->assign(values.begin(), values.end());
    return S_OK;
}

QarListValQarISpecObject_var* QarSpecObject::GetSpecObjects(const QarISpecAttrKey_var& key,
                                                            const char* interfaceName) const
{
    const Attribute* attribute = Find(key);
    const Objects* objects = attribute ? std::get_if<Objects>(&attribute->values) : nullptr;
    if (!objects || objects->empty()) return nullptr;
    auto* list = new QarListValQarISpecObject_var;
    for (const QarISpecObject_var feature : *objects)
        if (feature && (!interfaceName || feature->FindInterface(IID(interfaceName)))) list->Append(feature);
    return list;
}

int QarSpecObject::Locate(const QarISpecAttrKey_var& key, const QarBaseUnknown_var& object) const
{
    const Attribute* attribute = Find(key);
    const Objects* objects = attribute ? std::get_if<Objects>(&attribute->values) : nullptr;
    if (!objects) return 0;
    const auto found = std::ranges::find(*objects, object);
    return found == objects->end() ? 0 : static_cast<int>(found - objects->begin()) + 1;
}

HRESULT QarSpecObject::RemoveElement(const QarISpecAttrKey_var& key, int index)
{
    Attribute* attribute = Find(key);
    if (!attribute) return E_FAIL;
    if (index < 1 || index > GetListSize(key)) return S_OK;
    const QarBaseUnknown_var object = GetObject(key, index);
    std::visit([&](auto& values) { values.erase(values.begin() + (index - 1)); }, attribute->values);
    if (attribute->kind == TCComponent) DeleteIfChild(object);
    return S_OK;
}

HRESULT QarSpecObject::RemoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int keep)
{
    const int index = Locate(key, object);
    if (!index) return S_OK;
    if (keep && IsChild(object)) {
        AsFeature(object)->LeaveFather();
        return S_OK;
    }
    return RemoveElement(key, index);
}

void QarSpecObject::MoveSpecObject(const QarISpecAttrKey_var& key, const QarISpecObject_var& object, int index)
{
    const int former = Locate(key, object) - 1;
    if (former < 0 || index < 0 || index >= GetListSize(key)) return;
    const auto first = std::get<Objects>(Find(key)->values).begin();
    if (former < index)
        std::rotate(first + former, first + former + 1, first + index + 1);
    else
        std::rotate(first + index, first + former, first + former + 1);
}

HRESULT QarSpecObject::remove(int)
{
    if (std::exchange(removing_, true)) return S_OK;
    const QarBaseUnknown_var held = this;
    for (const QarBaseUnknown_var& child : Children()) DeleteIfChild(child);
    LeaveFather();
    EndComponent();
    return S_OK;
}

QarSpecObject::Objects QarSpecObject::Children() const
{
    Objects children;
    for (const Attribute& attribute : attributes_) {
        if (attribute.kind != TCComponent) continue;
        for (const QarBaseUnknown_var& object : std::get<Objects>(attribute.values))
            if (IsChild(object)) children.push_back(object);
    }
    return children;
}

bool QarSpecObject::IsChild(const QarBaseUnknown_var& object) const
{
    const QarSpecObject* feature = AsFeature(object);
    return feature && feature->father_ == this;
}

bool QarSpecObject::IsBelow(const QarSpecObject* other) const
{
    for (const QarSpecObject* feature = this; feature; feature = feature->father_)
        if (feature == other) return true;
    return false;
}

void QarSpecObject::LeaveFather()
{
    QarSpecObject* father = std::exchange(father_, nullptr);
    if (!father) return;
    for (Attribute& attribute : father->attributes_)
        if (attribute.kind == TCComponent) std::erase(std::get<Objects>(attribute.values), this);
}

void QarSpecObject::DeleteIfChild(const QarBaseUnknown_var& object)
{
    if (IsChild(object)) LifeCycleObject_var(object)->remove(0);
}
