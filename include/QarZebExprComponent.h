#pragma once

#include "QarZebObject.h"

// A named, typed component of expressions: base of arguments, signatures and tree nodes.
class QarZebExprComponent : public QarZebObject
{
    QAR_CLASS(QarZebExprComponent, QarZebObject)
  public:
    QarZebExprComponent(const QarIZebType_var& type, const QarUnicodeString& name);

    QarIZebType_var Type() const override { return type_; }
    void SetType(const QarIZebType_var& type) { type_ = type; }
    QarUnicodeString Name() const override { return name_; }
    void Rename(const QarUnicodeString& name) override { name_ = name; }
    QarUnicodeString Identify() const override { return IdtType() + " " + name_; }
    QarUnicodeString IdtType() const { return "<" + type_->Name() + ">"; }

  private:
    QarUnicodeString name_;
    QarIZebType_var type_; // never null
};
