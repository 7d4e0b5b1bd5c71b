#pragma once

#include "QarIZebSignature.h"
#include "QarZebDictionaryIndex.h"

#include <string>

// One function and the packages that hold it.
class QarZebDictionaryIndexElement
{
  public:
    QarZebDictionaryIndexElement(const QarIZebSignature_var& signature, const QarUnicodeString& package)
        : signature_(signature), packages_{package}
    {
    }

    QarIZebSignature_var GetSignature() const { return signature_; }
    QarZebDictionaryIndex::predefined_types GetKind() const;
    // name@type@type@@result
    QarUnicodeString getKey() const;
    // In order of addition.
    QarListValQarUnicodeString getRepositories() const { return packages_; }
    // XML, ended by a zero byte. N is F, M, A, O, E or S for the kind, VA="Y" tells a variable number of arguments,
    // Visible="N" a hidden function. Valid until the next call.
    const char* getDescription(int& length);

    void AddPackage(const QarUnicodeString& package);
    void RemovePackage(const QarUnicodeString& package) { packages_.RemoveValue(package); }

  private:
    QarIZebSignature_var signature_;
    QarListValQarUnicodeString packages_;
    std::string description_;
};
