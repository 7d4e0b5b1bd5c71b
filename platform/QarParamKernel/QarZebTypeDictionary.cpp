/*
 * Keeps packages of types and functions, and the index that searches for functions run through.
 * The types go into the process-wide registry and a package refers to them by name, so a package
 * must exist before a type or function is added to it. The functions live in one list, while
 * packages and the index by name hold pointers into that list, which have to go before their
 * element does. The count of index changes rises when a function gets its first element and when
 * library functions are removed.
 */
#include "QarZebTypeDictionary.h"

#include "QarGlobalFunctions.h"
#include "QarIDelegateInstanciation.h"
#include "QarIInstance.h"
#include "QarInstanciationContextImpl.h"
#include "QarInstantiateComponent.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebAttributesTypeImpl.h"
#include "QarZebDictionaryIndexVisitor.h"

namespace
{
const char* const standardPackage = "Standard";

struct AttributeRow {
    const char* name;
    // A reference, since the table can be initialised before the registry sets these variables.
    // The type is read when the attributes are declared; a copy made here could stay null.
    const QarIZebType_var& type;
    bool writable;
};

// What every feature has.
const AttributeRow featureAttributes[] = {
    {"Name", QarParmDictionary::StringType, true},
    {"Id", QarParmDictionary::StringType, false},
    {"Color", QarParmDictionary::StringType, true},
    {"Layer", QarParmDictionary::IntegerType, true},
    {"Show", QarParmDictionary::BooleanType, true},
    {"Pick", QarParmDictionary::BooleanType, true},
    {"UserInfoComment", QarParmDictionary::StringType, true},
    {"NamedURLs", QarParmDictionary::ListType, true},
    {"Children", QarParmDictionary::ListType, false},
    {"Owner", QarParmDictionary::FeatureType, false},
};

const AttributeRow listAttributes[] = {
    {"Size", QarParmDictionary::IntegerType, false},        {"SortExpression", QarParmDictionary::StringType, false},
    {"ListType", QarParmDictionary::StringType, false},     {"IsSorted", QarParmDictionary::BooleanType, false},
    {"Duplication", QarParmDictionary::BooleanType, false},
};

template <std::size_t Size>
void DeclareAttributes(const QarIZebType_var& type, const AttributeRow (&rows)[Size])
{
    QarListValQarAttributeInfos attributes;
    for (const auto& [name, attributeType, writable] : rows)
        attributes.Append(QarAttributeInfos(attributeType, name, name, writable, 0, 0, "QarBasicAttributeAccess"));
    QarCast<QarZebAttributesTypeImpl>(type)->SetAttributes(attributes);
}

void Visit(QarZebDictionaryIndexVisitor& visitor, QarZebDictionaryIndexElement& element)
{
    // The visitor judges the kind first. Any answer but 2 skips this element, and the walk goes on
    // with the next one.
    if (visitor.isTypeToBeInspected(element.GetKind()) == 2) visitor.visit(element);
}

// The attributes of Feature and List are there as soon as the types.
[[maybe_unused]] const QarZebTypeDictionary& madeAtLoad = QarZebTypeDictionary::Get();
} // namespace

QarITypeDictionary_var QarGlobalFunctions::GetTypeDictionary() { return &QarZebTypeDictionary::Get(); }

QarZebTypeDictionary& QarZebTypeDictionary::Get()
{
    // Made by the first call. The constructor must not come back here, directly or through the
    // registry, because re-entering the initialisation of a local static is undefined.
    static auto* dictionary = new QarZebTypeDictionary;
    return *dictionary;
}

QarZebTypeDictionary::QarZebTypeDictionary()
{
    QarTypeRegistry::Get(); // sets the types below
    // Has to come before the two AddTypeToPackage calls, which would fail without the package, and
    // their results are not looked at here.
    CreatePackage(standardPackage, {});
    DeclareAttributes(QarParmDictionary::FeatureType, featureAttributes);
    DeclareAttributes(QarParmDictionary::ListType, listAttributes);
    AddTypeToPackage(QarParmDictionary::FeatureType, standardPackage, 1);
    AddTypeToPackage(QarParmDictionary::ListType, standardPackage, 1);
}

HRESULT QarZebTypeDictionary::ListPackages(QarListValQarUnicodeString& names)
{
    names = packageNames_;
    return S_OK;
}

HRESULT QarZebTypeDictionary::CreatePackage(const QarUnicodeString& name, const QarListValQarUnicodeString&)
{
    // A second package of the same name fails and leaves the first with its contents. The name is
    // appended only after success, so the ordered list and the map hold the same names.
    if (!packages_.try_emplace(name).second) return E_FAIL;
    packageNames_.Append(name);
    return S_OK;
}

QarZebTypeDictionary::Package* QarZebTypeDictionary::FindPackage(const QarUnicodeString& name)
{
    const auto found = packages_.find(name);
    return found == packages_.end() ? nullptr : &found->second;
}

HRESULT QarZebTypeDictionary::LookupType(const QarUnicodeString& name, QarIType_var& type)
{
    type = QarTypeRegistry::Get().FindType(name);
    return type ? S_OK : E_FAIL;
}

HRESULT QarZebTypeDictionary::LookupTypeInPackage(const QarUnicodeString& name, const QarUnicodeString& package,
                                                  QarIType_var& type)
{
    // LookupType fills the type even if the package turns out not to have it, so the failure path
    // below must clear it again. An unknown package fails like an unknown type.
    const Package* found = SUCCEEDED(LookupType(name, type)) ? FindPackage(package) : nullptr;
    if (found && found->types.contains(name)) return S_OK;
    type = NULL_var;
    return E_FAIL;
}

HRESULT QarZebTypeDictionary::CreateType(const QarUnicodeString& name, const QarUnicodeString& label,
                                         const QarIType_var& superType, QarIType_var& type,
                                         const QarListValQarAttributeInfos& attributes, const char* delegate)
{
    // Taken before the type is cleared: a caller may pass the same variable as super type and as
    // result, and clearing it first would lose the super type.
    const QarIZebType_var super = superType;
    type = NULL_var;
    if (!super || !name.GetLengthInChar()) return E_FAIL;
    // Names are unique over all packages, so a name taken in any of them fails. The result then
    // holds the existing type, not null.
    if (SUCCEEDED(LookupType(name, type))) return E_FAIL;

    const auto made = QarMake<QarZebAttributesTypeImpl>(name, label, QarZeb::False, super);
    made->SetAttributes(attributes);
    // Registered only once its attributes are set, so whoever finds it by name finds them too. It
    // is in no package until AddTypeToPackage puts it there.
    QarTypeRegistry::Get().AddType(made);
    // Without a delegate there is no entry, and InstanciateType fails for this type.
    if (delegate) delegates_[name] = delegate;
    type = made;
    return S_OK;
}

HRESULT QarZebTypeDictionary::CreateDelegatedType(const QarUnicodeString& name, const QarUnicodeString& label,
                                                  const QarIType_var& superType, QarIType_var& type,
                                                  const QarListValQarAttributeInfos& attributes, const char* delegate)
{
    return CreateType(name, label, superType, type, attributes, delegate);
}

HRESULT QarZebTypeDictionary::AddTypeToPackage(const QarIType_var& type, const QarUnicodeString& package, int)
{
    Package* found = FindPackage(package);
    if (!found || !type) return E_FAIL;
    // Adding a type again changes nothing and still succeeds. The key is the type's own name, the
    // one that LookupTypeInPackage asks for.
    found->types.try_emplace(type->Name(), type);
    return S_OK;
}

HRESULT QarZebTypeDictionary::AddSignatureToPackage(const QarIZebSignature_var& signature,
                                                    const QarUnicodeString& package)
{
    Package* found = FindPackage(package);
    if (!found || !signature) return E_FAIL;
    // Only after the checks, because Element registers a signature that it doesn't know; a call
    // that fails must not leave an element that is in no package.
    QarZebDictionaryIndexElement& element = Element(signature);
    // The element remembers its packages, so a repeated call succeeds without listing the function
    // twice.
    if (element.getRepositories().Locate(package)) return S_OK;
    element.AddRepository(package);
    found->functions.push_back(&element);
    return S_OK;
}

// The element of that very signature, new when it is in no package yet.
QarZebDictionaryIndexElement& QarZebTypeDictionary::Element(const QarIZebSignature_var& signature)
{
    auto& sameName = functionsByName_[signature->Name()];
    // Signatures of one name can differ, as overloads do, so the name only narrows the search and
    // the signature itself decides.
    for (QarZebDictionaryIndexElement* element : sameName)
        if (element->GetSignature() == signature) return *element;
    ++indexChanges_;
    // A std::list never moves its elements, so the pointers kept by name and in the packages stay
    // valid as it grows. A vector would break them. The element also records whether a library was
    // running.
    return *sameName.emplace_back(&functions_.emplace_back(signature, inLibrary_));
}

HRESULT QarZebTypeDictionary::ListSignatures(const QarUnicodeString& package, QarListValQarBaseUnknown_var& signatures)
{
    // Emptied first, so an unknown package gives an empty list along with the failure.
    signatures.RemoveAll();
    const Package* found = FindPackage(package);
    if (!found) return E_FAIL;
    for (const QarZebDictionaryIndexElement* element : found->functions) signatures.Append(element->GetSignature());
    return S_OK;
}

HRESULT QarZebTypeDictionary::InstanciateType(const QarBaseUnknown_var& destination, const QarUnicodeString& name,
                                              const QarUnicodeString& typeName, QarIInstance_var& instance)
{
    instance = NULL_var;
    QarIType_var type;
    if (FAILED(LookupType(typeName, type))) return E_FAIL;
    const auto delegate = delegates_.find(typeName);
    // Only CreateType enters delegates, so a type that came into the registry in another way can
    // be looked up but not instantiated here.
    if (delegate == delegates_.end()) return E_FAIL;

    const auto maker = QarInstantiateComponent<QarIDelegateInstanciation>(delegate->second.c_str());
    if (!maker) return E_FAIL;
    // Lives on the stack until this method returns, so the delegate must not keep its address.
    const QarInstanciationContextImpl context(name);
    return maker->InstanciateType(destination, name, typeName, instance, &context);
}

HRESULT QarZebTypeDictionary::VisitIndex(QarZebDictionaryIndexVisitor& visitor)
{
    if (const QarUnicodeString* name = visitor.GetSoughtName()) {
        const auto found = functionsByName_.find(*name);
        if (found == functionsByName_.end()) return S_OK;
        // A visitor must not register a function of the sought name meanwhile: the vector would
        // grow under this loop and invalidate its iterators.
        for (QarZebDictionaryIndexElement* element : found->second) {
            if (visitor.isEndOfVisit()) break;
            Visit(visitor, *element);
        }
        return S_OK;
    }
    // Without a sought name, the walk covers all packages in order of registration. A function in
    // two packages has one element and comes up once.
    for (QarZebDictionaryIndexElement& element : functions_) {
        if (visitor.isEndOfVisit()) break;
        Visit(visitor, element);
    }
    return S_OK;
}

QarIJuxSpecificTypeEditor* QarZebTypeDictionary::FindEditor(const QarUnicodeString& key)
{
    return QarGive(QarInstantiateComponent<QarIJuxSpecificTypeEditor>(key.CastToCharPtr()));
}

void QarZebTypeDictionary::RemoveLibraryFunctions()
{
    const auto isOfLibrary = [](const QarZebDictionaryIndexElement* element) { return element->IsOfLibrary(); };
    // The pointers go before the elements, because the test reads the element behind each pointer.
    // With functions_ erased first, these two loops would read freed memory. Names left without
    // functions stay in the index with an empty vector, for which VisitIndex succeeds without a
    // visit.
    for (auto& [name, package] : packages_) std::erase_if(package.functions, isOfLibrary);
    for (auto& [name, functions] : functionsByName_) std::erase_if(functions, isOfLibrary);
    std::erase_if(functions_, [&](const auto& element) { return isOfLibrary(&element); });
    ++indexChanges_;
}
