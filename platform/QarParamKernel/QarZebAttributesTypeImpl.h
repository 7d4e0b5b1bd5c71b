#pragma once

#include "QarIAttributesDescription.h"
#include "QarZebVolatileType.h"

// A type with attributes.
class QarZebAttributesTypeImpl : public QarZebVolatileType, public virtual QarIAttributesDescription
{
    QAR_CLASS(QarZebAttributesTypeImpl, QarZebVolatileType, QarIAttributesDescription)
  public:
    // The flag has no effect.
    QarZebAttributesTypeImpl(const QarUnicodeString& name, const QarUnicodeString& label, QarZeb::Boolean flag,
                             const QarIZebType_var& super = NULL_var)
        : QarZebVolatileType(name, label, super)
    {
        static_cast<void>(flag);
    }

    void SetAttributes(const QarListValQarAttributeInfos& attributes) { attributes_ = attributes; }

    void List(QarListValQarAttributeInfos& attributes, int inherited = 1) const override;
    QarAttributeInfos* FindByName(const QarUnicodeString& name) const override;
    QarAttributeInfos* FindByNLSName(const QarUnicodeString& name) const override;
    // As FindByName; `owner` is the type that declares the attribute.
    QarZeb::Boolean FindByNameAndExactType(const QarUnicodeString& name, QarAttributeInfos*& attribute,
                                           QarIType_var& owner) const;

  private:
    QarListValQarAttributeInfos attributes_;
};
