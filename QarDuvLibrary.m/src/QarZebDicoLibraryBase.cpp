/*
 * Fills the dictionaries with the packages, functions and types of the built-in library. The base
 * part creates its packages, lets one group of functions after the other add itself, and makes the
 * two pointer types on the way; the math part does the same for mathematics and constants. The
 * pointer types are left in QarZebExprServices.
 */
#include "QarZebDicoLibraryBase.h"

#include "QarAttributeInfos.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebBuiltins.h"
#include "QarZebExprServices.h"
#include "QarZebValueAttribute.h"

#include <string>

namespace
{
QarUnicodeString Label(const std::string& key) { return QarGetNlsString("QarPellamSearchNLS", key.c_str()); }

// `labels` begins the key of the attribute's label.
QarAttributeInfos Attribute(const char* labels, const char* name, const QarIZebType_var& type, bool isWritable = true)
{
    // The key is the prefix, a dot and the name: "ZebJuxPointer" and "Pointed" give
    // ZebJuxPointer.Pointed.
    return QarAttributeInfos(type, name, Label(std::string(labels) + "." + name), isWritable, 0, 1, "");
}

QarIType_var MakeType(const char* name, const char* labelKey, const QarIType_var& super,
                      const QarListValQarAttributeInfos& attributes)
{
    const QarITypeDictionary_var dictionary = QarGlobalFunctions::GetTypeDictionary();
    QarIType_var type;
    dictionary->CreateType(name, Label(labelKey), super, type, attributes, nullptr); // or the one of an earlier run
    dictionary->AddTypeToPackage(type, "Standard", 1);
    return type;
}

void CreatePackages(std::initializer_list<const char*> names)
{
    for (const char* name : names) QarGlobalFunctions::GetTypeDictionary()->CreatePackage(name, {});
}

void MakePointerTypes()
{
    // AllowedType is the one attribute here that can't be written.
    const QarListValQarAttributeInfos ofPointers = {
        Attribute("ZebJuxPointer", "Pointed", QarZebContext::UndefinedType),
        Attribute("ZebJuxPointer", "AllowedType", QarParmDictionary::StringType, false)};
    QarListValQarAttributeInfos ofValuePointers;
    // The attributes of value pointers are chosen by their flag, so one that gets OfPointers
    // appears here without a change to this code.
    for (const QarZebValueAttribute& each : QarZebValueAttribute::All())
        if (each.Has(QarZebValueAttribute::OfPointers))
            ofValuePointers.Append(Attribute("ZebJuxValuePointer", each.name, each.type));
    // Has to be made before ValuePointer, which takes it as its super type and so inherits Pointed
    // and AllowedType.
    QarZebExprServices::PointerType = MakeType("Pointer", "ZebJuxPointer", QarParmDictionary::FeatureType, ofPointers);
    QarZebExprServices::ValuePointerType =
        MakeType("ValuePointer", "ValuePointer", QarZebExprServices::PointerType, ofValuePointers);
}
} // namespace

void QarZebDicoLibraryBase::Add() const
{
    // Packages come before the functions, which name them when they are added, as
    // QarZebAddListFunctions does with QarPackageMethodList.
    CreatePackages({"QarPackageMethodString", "QarPackageMethodDT", "QarPackageMethodMessage", "QarPackageMethodFind",
                    "QarPackageMethodAttribute", "QarPackageMethodObject", "QarPackageMethodLaw",
                    "QarPackageMethodList", "QarPackageMethodOperators", "QarPackageMethodPointer",
                    "QarPackageEvents"});
    QarZebAddOperators();
    QarZebAddTextFunctions();
    QarZebAddMessageFunctions();
    QarZebAddObjectFunctions();
    QarZebAddValueAttributes();
    QarZebAddListFunctions();
    QarZebAddSearchFunctions();
    // Sets PointerType and ValuePointerType before the pointer functions are added.
    MakePointerTypes();
    QarZebAddPointerFunctions();
    QarZebAddExtensionFunction();
}

void QarZebDicoLibraryMath::Add() const
{
    CreatePackages({"QarPackageMethodMath", "QarPackageMethodConstants"});
    QarZebAddMathFunctions();
    QarZebAddConstants();
}
