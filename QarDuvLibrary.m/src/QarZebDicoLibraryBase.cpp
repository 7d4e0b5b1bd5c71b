#include "QarZebDicoLibraryBase.h"

#include "QarAttributeInfos.h"
#include "QarGlobalFunctions.h"
#include "QarITypeDictionary.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebBuiltins.h"
#include "QarZebExprServices.h"

#include <string>

namespace
{
struct AttributeRow {
    const char* name;
    QarIZebType_var& type;
    bool isWritable = true;
};

QarUnicodeString Label(const std::string& key) { return QarGetNlsString("QarPellamSearchNLS", key.c_str()); }

// `labels` begins the keys of the attributes' labels.
QarIType_var MakeType(const char* name, const char* labelKey, const char* labels, const QarIType_var& super,
                      std::initializer_list<AttributeRow> rows)
{
    QarListValQarAttributeInfos attributes;
    for (const AttributeRow& row : rows)
        attributes.Append(QarAttributeInfos(row.type, row.name, Label(std::string(labels) + "." + row.name),
                                            row.isWritable, 0, 1, ""));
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
    QarIZebType_var &real = QarParmDictionary::RealType, &text = QarParmDictionary::StringType;
    QarZebExprServices::PointerType =
        MakeType("Pointer", "ZebJuxPointer", "ZebJuxPointer", QarParmDictionary::FeatureType,
                 {{"Pointed", QarZebContext::UndefinedType}, {"AllowedType", text, false}});
    QarZebExprServices::ValuePointerType =
        MakeType("ValuePointer", "ValuePointer", "ZebJuxValuePointer", QarZebExprServices::PointerType,
                 {{"InferiorRange", real},
                  {"SuperiorRange", real},
                  {"ToleranceMin", real},
                  {"ToleranceMax", real},
                  {"Constant", QarParmDictionary::BooleanType},
                  {"AuthorizedValues", QarParmDictionary::ListType}});
}
} // namespace

void QarZebDicoLibraryBase::Add() const
{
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
