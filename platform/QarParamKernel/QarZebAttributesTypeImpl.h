#pragma once

#include "QarIAttributeAccess.h"
#include "QarIAttributesDescription.h"
#include "QarZebVolatileType.h"

#include <memory>
#include <unordered_map>
#include <vector>

class QarZebAttributesTypeImpl;

// An attribute, the type that declares it, and what reads and writes it. The kinds of the type share it.
class QarDeclaredAttribute
{
  public:
    QarDeclaredAttribute(const QarAttributeInfos& description, const QarZebAttributesTypeImpl& owner)
        : description(description), owner(owner)
    {
    }

    // Null without one, or as long as no library knows its late type.
    QarIAttributeAccess* Accessor() const { return accessor_ ? accessor_ : FindAccessor(); }

    const QarAttributeInfos description;
    const QarZebAttributesTypeImpl& owner;

  private:
    QarIAttributeAccess* FindAccessor() const;

    mutable QarIAttributeAccess* accessor_ = nullptr; // lives as long as the process
};

// A type with attributes: its own and those of the types above it, which get theirs first.
class QarZebAttributesTypeImpl : public QarZebVolatileType, public virtual QarIAttributesDescription
{
    QAR_CLASS(QarZebAttributesTypeImpl, QarZebVolatileType, QarIAttributesDescription)
  public:
    // The flag has no effect.
    QarZebAttributesTypeImpl(const QarUnicodeString& name, const QarUnicodeString& label, QarZeb::Boolean flag,
                             const QarIZebType_var& super = NULL_var);

    void SetAttributes(const QarListValQarAttributeInfos& attributes);

    void List(QarListValQarAttributeInfos& attributes, int inherited = 1) const override;
    QarAttributeInfos* FindByName(const QarUnicodeString& name) const override;
    QarAttributeInfos* FindByNLSName(const QarUnicodeString& name) const override;
    // As FindByName; `owner` is the type that declares the attribute.
    QarZeb::Boolean FindByNameAndExactType(const QarUnicodeString& name, QarAttributeInfos*& attribute,
                                           QarIType_var& owner) const;
    // The same without a copy; null when there is none.
    const QarDeclaredAttribute* FindDeclared(const QarUnicodeString& name) const;

    // The nearest type with attributes, from that one upwards; null when there is none.
    static const QarZebAttributesTypeImpl* Above(QarIType_var type);

  private:
    using Attribute = std::shared_ptr<const QarDeclaredAttribute>;

    const QarZebAttributesTypeImpl* Super() const { return Above(QarTake(SuperType())); }
    void TakeInherited();

    std::vector<Attribute> own_;
    std::unordered_map<QarUnicodeString, Attribute> byName_; // inherited ones, too
};
