#pragma once

#include "QarUnicodeString.h"

// Goes with the instantiation of a type; lives for the call.
class QarInstanciationContextImpl
{
  public:
    explicit QarInstanciationContextImpl(const QarUnicodeString& name) : name_(name) {}

    QarUnicodeString GetName() const { return name_; }

  private:
    QarUnicodeString name_;
};
