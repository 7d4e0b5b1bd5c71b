#pragma once

#include "QarIJuxDialogDictionaryInternal.h"
#include "QarITypeDictionary.h"
#include "QarITypeDictionaryInternal.h"
#include "QarZebDictionaryIndexElement.h"

#include <list>
#include <string>
#include <unordered_map>
#include <vector>

// The packages of types and functions. The types themselves are in the type registry, under names of which each stands
// once in all packages. One for the process, never destroyed.
class QarZebTypeDictionary : public virtual QarITypeDictionary,
                             public virtual QarITypeDictionaryInternal,
                             public virtual QarIJuxDialogDictionaryInternal
{
    QAR_CLASS(QarZebTypeDictionary, QarBaseUnknown, QarITypeDictionary, QarITypeDictionaryInternal,
              QarIJuxDialogDictionaryInternal)
  public:
    static QarZebTypeDictionary& Get();

    HRESULT ListPackages(QarListValQarUnicodeString& names) override;
    HRESULT CreatePackage(const QarUnicodeString& name, const QarListValQarUnicodeString& prerequisites) override;
    HRESULT LookupType(const QarUnicodeString& name, QarIType_var& type) override;
    HRESULT LookupTypeInPackage(const QarUnicodeString& name, const QarUnicodeString& package,
                                QarIType_var& type) override;
    HRESULT CreateType(const QarUnicodeString& name, const QarUnicodeString& label, const QarIType_var& superType,
                       QarIType_var& type, const QarListValQarAttributeInfos& attributes,
                       const char* delegate) override;
    HRESULT CreateDelegatedType(const QarUnicodeString& name, const QarUnicodeString& label,
                                const QarIType_var& superType, QarIType_var& type,
                                const QarListValQarAttributeInfos& attributes, const char* delegate) override;
    HRESULT AddTypeToPackage(const QarIType_var& type, const QarUnicodeString& package, int flag) override;
    HRESULT AddSignatureToPackage(const QarIZebSignature_var& signature, const QarUnicodeString& package) override;
    HRESULT ListSignatures(const QarUnicodeString& package, QarListValQarBaseUnknown_var& signatures) override;
    HRESULT InstanciateType(const QarBaseUnknown_var& destination, const QarUnicodeString& name,
                            const QarUnicodeString& typeName, QarIInstance_var& instance) override;
    HRESULT VisitIndex(QarZebDictionaryIndexVisitor& visitor) override;
    int IndexChanges() const override { return indexChanges_; }
    // The component of that name, a new one each time.
    QarIJuxSpecificTypeEditor* FindEditor(const QarUnicodeString& key) override;

    // Stands around the run of a library: the functions added meanwhile belong to it.
    class LibraryRun
    {
      public:
        LibraryRun() : outer_(std::exchange(Get().inLibrary_, true)) {}
        LibraryRun(const LibraryRun&) = delete;
        ~LibraryRun() { Get().inLibrary_ = outer_; }

      private:
        bool outer_;
    };
    // Takes the functions of all libraries out of their packages. The types stay.
    void RemoveLibraryFunctions();

  private:
    struct Package {
        std::unordered_map<QarUnicodeString, QarIType_var> types;
        std::vector<QarZebDictionaryIndexElement*> functions;
    };

    QarZebTypeDictionary();
    Package* FindPackage(const QarUnicodeString& name);
    QarZebDictionaryIndexElement& Element(const QarIZebSignature_var& signature);

    QarListValQarUnicodeString packageNames_; // in order of creation
    std::unordered_map<QarUnicodeString, Package> packages_;
    std::list<QarZebDictionaryIndexElement> functions_; // in order of registration
    std::unordered_map<QarUnicodeString, std::vector<QarZebDictionaryIndexElement*>> functionsByName_;
    std::unordered_map<QarUnicodeString, std::string> delegates_; // by name of the type
    bool inLibrary_ = false;
    int indexChanges_ = 0;
};
