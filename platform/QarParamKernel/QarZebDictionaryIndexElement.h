#pragma once

#include "QarIZebSignature.h"
#include "QarZebDictionaryIndex.h"

#include <string>

// A function and the packages that hold it.
class QarZebDictionaryIndexElement
{
  public:
    // A function of a library leaves with it.
    QarZebDictionaryIndexElement(const QarIZebSignature_var& signature, bool ofLibrary)
        : signature_(signature), ofLibrary_(ofLibrary)
    {
    }

    QarIZebSignature_var GetSignature() const { return signature_; }
    bool IsOfLibrary() const { return ofLibrary_; }
    QarZebDictionaryIndex::predefined_types GetKind() const;
    // name@type@type@@result
    QarUnicodeString getKey() const;
    // In order of addition.
    QarListValQarUnicodeString getRepositories() const { return packages_; }
    void AddRepository(const QarUnicodeString& package) { packages_.Append(package); }
    // XML, ended by a zero byte; valid until the next call. N is F, M, A, O, E or S for the kind, VA="Y" tells that the
    // last argument may be repeated, Visible="N" a hidden function.
    const char* getDescription(int& length);

  private:
    QarIZebSignature_var signature_;
    bool ofLibrary_;
    QarListValQarUnicodeString packages_;
    std::string description_;
};
