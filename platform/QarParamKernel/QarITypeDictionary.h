#pragma once

#include "QarKnowledgeInterfaces.h"

// Packages, types and signatures. The same object answers QarITypeDictionaryInternal. The engine's libraries run again
// after its restart, so every creation must stand a second time.
class QarITypeDictionary : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITypeDictionary)

    virtual HRESULT ListPackages(QarListValQarUnicodeString& names) = 0;
    // Existing package: negative, its content stays.
    virtual HRESULT CreatePackage(const QarUnicodeString& name, const QarListValQarUnicodeString& prerequisites) = 0;
    // In all packages. Unknown or empty name: negative, null.
    virtual HRESULT LookupType(const QarUnicodeString& name, QarIType_var& type) = 0;
    // Runs at each Type() of a knowledge object.
    virtual HRESULT LookupTypeInPackage(const QarUnicodeString& name, const QarUnicodeString& package,
                                        QarIType_var& type) = 0;
    // A kind of superType, with its attributes. Null super type: negative, null. Existing name: negative, and type is
    // the existing type. The last argument is null here.
    virtual HRESULT CreateType(const QarUnicodeString& name, const QarUnicodeString& label,
                               const QarIType_var& superType, QarIType_var& type,
                               const QarListValQarAttributeInfos& attributes, const char* delegate) = 0;
    // The same with the late type of a delegate, which answers QarIDelegateInstanciation.
    virtual HRESULT CreateDelegatedType(const QarUnicodeString& name, const QarUnicodeString& label,
                                        const QarIType_var& superType, QarIType_var& type,
                                        const QarListValQarAttributeInfos& attributes, const char* delegate) = 0;
    // Twice is harmless. flag is 1.
    virtual HRESULT AddTypeToPackage(const QarIType_var& type, const QarUnicodeString& package, int flag) = 0;
    // Keeps the object itself: arguments and flags set later are seen. Unknown package: negative.
    virtual HRESULT AddSignatureToPackage(const QarIZebSignature_var& signature, const QarUnicodeString& package) = 0;
    // In order of addition; none for a missing package. Asked for "QarPackageEvents".
    virtual HRESULT ListSignatures(const QarUnicodeString& package, QarListValQarBaseUnknown_var& signatures) = 0;
    // Through the type's delegate; without one E_FAIL and null.
    virtual HRESULT InstanciateType(const QarBaseUnknown_var& destination, const QarUnicodeString& name,
                                    const QarUnicodeString& typeName, QarIInstance_var& instance) = 0;
};
