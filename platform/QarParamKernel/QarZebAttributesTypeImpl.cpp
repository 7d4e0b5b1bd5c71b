#include "QarZebAttributesTypeImpl.h"

void QarZebAttributesTypeImpl::List(QarListValQarAttributeInfos& attributes, int inherited) const
{
    for (const QarAttributeInfos& attribute : attributes_) attributes.Append(attribute);
    const QarIAttributesDescription_var super = QarTake(SuperType());
    if (inherited && super) super->List(attributes);
}

QarAttributeInfos* QarZebAttributesTypeImpl::FindByName(const QarUnicodeString& name) const
{
    QarAttributeInfos* attribute = nullptr;
    QarIType_var owner;
    FindByNameAndExactType(name, attribute, owner);
    return attribute;
}

QarAttributeInfos* QarZebAttributesTypeImpl::FindByNLSName(const QarUnicodeString& name) const
{
    for (const QarAttributeInfos& attribute : attributes_)
        if (attribute.NLSName() == name) return new QarAttributeInfos(attribute);
    const QarIAttributesDescription_var super = QarTake(SuperType());
    return super ? super->FindByNLSName(name) : nullptr;
}

QarZeb::Boolean QarZebAttributesTypeImpl::FindByNameAndExactType(const QarUnicodeString& name,
                                                                 QarAttributeInfos*& attribute,
                                                                 QarIType_var& owner) const
{
    for (const QarAttributeInfos& own : attributes_) {
        if (!(own.Name() == name)) continue;
        attribute = new QarAttributeInfos(own);
        owner = this;
        return QarZeb::True;
    }
    const QarIType_var super = QarTake(SuperType());
    const auto* type = super ? QarCast<QarZebAttributesTypeImpl>(super->GetImpl()) : nullptr;
    return type && type->FindByNameAndExactType(name, attribute, owner);
}
