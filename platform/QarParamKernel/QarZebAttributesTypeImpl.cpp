/*
 * Keeps the attributes that a type declares and finds them by name, together with those of the
 * types above it. A type holds its own attributes in a list and a map by name that starts as a
 * copy of the map above. Lookups by name need that map alone, while listing and the search by NLS
 * name climb from type to type. The copy is made at construction and again in SetAttributes, so
 * later changes above don't reach it by themselves.
 */
#include "QarZebAttributesTypeImpl.h"

#include "QarInstantiateComponent.h"

// One accessor serves all attributes of its late type.
QarIAttributeAccess* QarDeclaredAttribute::FindAccessor() const
{
    // The map is on the heap and isn't destroyed, because attributes keep plain pointers to its
    // accessors.
    static auto& accessors = *new std::unordered_map<QarUnicodeString, QarIAttributeAccess_var>;
    const QarUnicodeString lateType = description.AccessType();
    QarIAttributeAccess_var& accessor = accessors[lateType];
    // A failed attempt leaves null in the map, so the next call tries again and can succeed once a
    // library knows the late type.
    if (!accessor) accessor = QarInstantiateComponent<QarIAttributeAccess>(lateType.CastToCharPtr());
    return accessor_ = accessor;
}

QarZebAttributesTypeImpl::QarZebAttributesTypeImpl(const QarUnicodeString& name, const QarUnicodeString& label,
                                                   QarZeb::Boolean, const QarIZebType_var& super)
    : QarZebVolatileType(name, label, super)
{
    TakeInherited();
}

const QarZebAttributesTypeImpl* QarZebAttributesTypeImpl::Above(QarIType_var type)
{
    // The search starts with the type itself, so a type with attributes is its own answer.
    for (; type; type = QarTake(type->SuperType()))
        if (const QarIAttributesDescription_var description = type)
            if (const auto* found = QarCast<QarZebAttributesTypeImpl>(description->GetImpl(1))) return found;
    return nullptr;
}

void QarZebAttributesTypeImpl::TakeInherited()
{
    const QarZebAttributesTypeImpl* super = Super();
    // The map above already contains what lies higher, so one copy covers the whole chain. It also
    // drops the names that this type declared before.
    byName_ = super ? super->byName_ : decltype(byName_)();
}

void QarZebAttributesTypeImpl::SetAttributes(const QarListValQarAttributeInfos& attributes)
{
    TakeInherited();
    own_.clear();
    for (const QarAttributeInfos& attribute : attributes) {
        own_.push_back(std::make_shared<const QarDeclaredAttribute>(attribute, *this));
        // An own attribute hides an inherited one of the same name here, though List still gives
        // both.
        byName_[attribute.Name()] = own_.back();
    }
}

void QarZebAttributesTypeImpl::List(QarListValQarAttributeInfos& attributes, int inherited) const
{
    for (const Attribute& attribute : own_) attributes.Append(attribute->description);
    const QarZebAttributesTypeImpl* super = inherited ? Super() : nullptr;
    // The call leaves `inherited` at its default of 1, so the climb goes on to the top.
    if (super) super->List(attributes);
}

const QarDeclaredAttribute* QarZebAttributesTypeImpl::FindDeclared(const QarUnicodeString& name) const
{
    const auto found = byName_.find(name);
    return found == byName_.end() ? nullptr : found->second.get();
}

QarAttributeInfos* QarZebAttributesTypeImpl::FindByName(const QarUnicodeString& name) const
{
    const QarDeclaredAttribute* attribute = FindDeclared(name);
    // The caller owns the copy and must delete it.
    return attribute ? new QarAttributeInfos(attribute->description) : nullptr;
}

QarAttributeInfos* QarZebAttributesTypeImpl::FindByNLSName(const QarUnicodeString& name) const
{
    for (const Attribute& attribute : own_)
        if (attribute->description.NLSName() == name) return new QarAttributeInfos(attribute->description);
    const QarZebAttributesTypeImpl* super = Super();
    return super ? super->FindByNLSName(name) : nullptr;
}

QarZeb::Boolean QarZebAttributesTypeImpl::FindByNameAndExactType(const QarUnicodeString& name,
                                                                 QarAttributeInfos*& attribute,
                                                                 QarIType_var& owner) const
{
    const QarDeclaredAttribute* declared = FindDeclared(name);
    // On failure both output arguments stay as they were.
    if (!declared) return QarZeb::False;
    attribute = new QarAttributeInfos(declared->description);
    owner = &declared->owner;
    return QarZeb::True;
}
