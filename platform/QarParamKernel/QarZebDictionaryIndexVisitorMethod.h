#pragma once

#include "QarZebDictionaryIndexVisitor.h"

// Collects the signatures of exactly one name from all packages, in order of registration.
class QarZebDictionaryIndexVisitorMethod : public QarZebDictionaryIndexVisitor
{
  public:
    QarZebDictionaryIndexVisitorMethod(const QarUnicodeString& name, QarListValQarBaseUnknown_var& signatures, int)
        : name_(name), signatures_(signatures)
    {
    }

    void visit(QarZebDictionaryIndexElement& element) override { signatures_.Append(element.GetSignature()); }
    const QarUnicodeString* GetSoughtName() const override { return &name_; }

  private:
    QarUnicodeString name_;
    QarListValQarBaseUnknown_var& signatures_;
};
