#pragma once

#include "QarIType.h"
#include "QarKnowledgeInterfaces.h"

// Describes one attribute of a type. `accessor` is a late type that answers QarIAttributeAccess; empty for none.
class QarAttributeInfos
{
  public:
    // `type` may be null. The second and third byte have no effect.
    QarAttributeInfos(const QarIType_var& type, const QarUnicodeString& name, const QarUnicodeString& label,
                      unsigned char writable, unsigned char, unsigned char, const QarUnicodeString& accessor)
        : type_(type), name_(name), label_(label), accessor_(accessor), writable_(writable)
    {
    }

    QarUnicodeString Name() const { return name_; }
    QarUnicodeString NLSName() const { return label_; }
    QarUnicodeString AccessType() const { return accessor_; }
    QarIType_var Type() const { return type_; }
    int IsWritable() const { return writable_; }
    // Added to a single object while running.
    int IsDynamic() const { return dynamic_; }
    void SetDynamic() { dynamic_ = true; }

    friend bool operator==(const QarAttributeInfos& a, const QarAttributeInfos& b)
    {
        return a.name_ == b.name_ && a.type_ == b.type_;
    }

  private:
    QarIType_var type_;
    QarUnicodeString name_, label_, accessor_;
    unsigned char writable_;
    bool dynamic_ = false;
};
