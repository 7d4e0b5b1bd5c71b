#pragma once

#include "QarIType.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebType.h"

// A type of the kernel. The registry keeps it as long as the process lives.
class QarZebVolatileType : public virtual QarIZebType, public virtual QarIType
{
    QAR_CLASS(QarZebVolatileType, QarBaseUnknown, QarIZebType, QarIType)
  public:
    // Without `super` it stands at the top, without `mks` nothing is known about what it measures.
    explicit QarZebVolatileType(const QarUnicodeString& name, const QarUnicodeString& label = {},
                                const QarIZebType_var& super = NULL_var, const QarIZebMKSUnit_var& mks = NULL_var);

    // Whether a value of type `given` may stand where `declared` is asked. Decides every overload.
    static QarZeb::Boolean FulfillArgumentType(const QarIZebType_var& given, const QarIZebType_var& declared);

    QarUnicodeString Name() const override { return name_; }
    QarUnicodeString Show() const override { return UserName(); }
    QarUnicodeString UserName() const override { return label_; }
    QarIZebType_var GetValueType() const override { return this; }
    QarIZebMKSUnit_var MKS() const override { return mks_; }
    QarZeb::Boolean Isa(const QarIZebType_var& type) const override { return type == this; }
    QarZeb::Boolean IsaKindOf(const QarUnicodeString& name) const override;
    QarZeb::Boolean IsaKindOf(const QarIZebType_var& type) const override;
    QarZeb::Boolean IsaReal() const override;
    QarZeb::Boolean IsaBoolean() const override;
    QarZeb::Boolean IsaInteger() const override;
    QarZeb::Boolean IsaString() const override;
    QarIZebType_var BaseType() const override;

    unsigned char IsaSortOf(const QarIType_var& type) const override { return IsaKindOf(QarIZebType_var(type)); }
    QarIType* SuperType() const override;

  private:
    QarUnicodeString name_, label_;
    QarIZebType_var super_;
    QarIZebMKSUnit_var mks_;

    // Whether it is a kind of a constant type. Texts ask that of each value.
    class Answer
    {
      public:
        QarZeb::Boolean Get(const QarZebVolatileType& own, const QarIZebType_var& type)
        {
            if (!isKnown_) {
                is_ = own.IsaKindOf(type) != QarZeb::False;
                isKnown_ = bool(type); // the first types are made before the constants are set
            }
            return is_ ? QarZeb::True : QarZeb::False;
        }

      private:
        bool isKnown_ = false, is_ = false;
    };
    mutable Answer isReal_, isBoolean_, isInteger_, isString_;
};
