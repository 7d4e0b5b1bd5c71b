#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarIInstanciation.h"
#include "QarISpecObject.h"
#include "QarIZebSolve.h"
#include "QarInstanciationContextImpl.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebEngine.h"
#include "QarZebExprServices.h"
#include "QarZebObjectAttributes.h"
#include "QarZebParmServices.h"
#include "QarZebServices.h"
#include "QarZebStandardCheckMagnitude.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

void Raise(const char* key, std::initializer_list<QarUnicodeString> parameters, const QarZebEvalContext* context)
{
    QarDuvEvaluationError::RaiseEvaluationError(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, key,
                                                parameters.begin(), context);
}

void Name(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    result->Valuate(QarAliasOf(QarZebArguments(list).Object(1)));
}

void IsSupporting(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "IsSupporting")) return result->Unset();
    const QarZebArguments arguments(list);
    const QarIZebType_var type = QarParmDictionary::FindType(arguments.Text(2));
    result->Valuate(QarZeb::Boolean(QarZebExprServices::IsaKindOfObject(arguments.Object(1), type) != 0));
}

void IsASortOf(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarZebArguments arguments(list);
    const QarIInstance_var instance = arguments.Object(1);
    const QarIType_var type = QarParmDictionary::FindType(arguments.Text(2));
    result->Valuate(QarZeb::Boolean(instance && type && QarTake(instance->IsSupporting(type))));
}

void Update(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "Update")) return;
    const QarBaseUnknown_var object = QarZebArguments(list).Object(1);
    const auto raise = [&](const char* key) {
        QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, key,
                                              {QarAliasOf(object)}, context);
    };
    const QarISpecObject_var feature = object;
    if (const QarIZebSolve_var solved = object) {
        if (solved->Solve() != S_OK) raise("SolveFailed");
    } else if (feature && ZEB_V17) {
        QarZebParmServices::Update(feature);
    } else {
        raise("SolveFailedNotImpl");
    }
}

void Delete(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "Delete")) return;
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var object = arguments.Object(1);
    if (!object) return;
    const QarUnicodeString name = QarAliasOf(object);
    if (FAILED(QarZebServices::DeleteObject(object)))
        Raise("DeleteImpossible", {name}, context);
    else
        arguments.Parameter(1)->Unset();
}

void AddExtension(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var object = arguments.Object(1);
    const QarIInstance_var extended = object;
    const QarUnicodeString typeName = arguments.Text(2);
    const auto raise = [&](const char* key) {
        const QarIType_var type = extended ? QarTake(extended->Type()) : QarIType_var();
        Raise(key, {typeName, QarAliasOf(object), type ? type->Name() : ""}, context);
    };

    const QarIZebType_var type = QarParmDictionary::FindType(typeName);
    QarIInstance_var extension;
    if (const QarIInstanciation_var maker = type) {
        const HRESULT status = maker->Instanciate(extended, typeName, extension, QarInstanciationContextImpl(""));
        if (FAILED(status) || !extension) raise("AddExtensionError3");
    } else if (context) {
        raise(type ? "AddExtensionError2" : "AddExtensionError1");
    }
    QarZebReturnObject(extension, result, context);
}
} // namespace

void QarZebAddObjectFunctions()
{
    using namespace QarZebObjectAttributes;
    constexpr auto Method = QarIZebSignature::MethodMode;
    constexpr auto NoFlag = QarZebNativeBuiltin::NoFlag, Hidden = QarZebNativeBuiltin::Hidden;
    constexpr auto check = &QarZebStandardCheckMagnitude;
    const QarIZebType_var &integer = QarParmDictionary::IntegerType, &real = QarParmDictionary::RealType,
                          &text = QarParmDictionary::StringType, &boolean = QarParmDictionary::BooleanType,
                          &feature = QarParmDictionary::FeatureType, &list = QarParmDictionary::ListType,
                          &nothing = QarParmDictionary::VoidType, &any = QarZebContext::UndefinedType;
    const QarZebBuiltinArgument object{"", feature}, named{"feature", feature}, typeName{"typeName", text},
        attribute{"", text};

    QarZebAddBuiltins(
        "QarPackageMethodObject",
        {
            {"Name", Method, {named}, text, &Name, ObjectQuality, Hidden, check},
            {"IsSupporting", Method, {named, typeName}, boolean, &IsSupporting, ObjectQuality, NoFlag, check},
            {"AttributeType", Method, {{"Feature", feature}, {"AttributeName", text}}, text, &AttributeType},
            {"ListAttributeNames",
             Method,
             {{"Feature", feature}, {"TypeFilter", text}, {"DynamicOnly", boolean}},
             list,
             &ListAttributeNames},
            {"Update", Method, {named}, nothing, &Update, ObjectQuality, NoFlag, check},
            {"HasAttribute", Method, {object, attribute}, boolean, &HasAttribute, ObjectQuality},
            {"GetAttributeInteger", Method, {object, attribute}, integer, &GetAttributeInteger, ObjectQuality},
            {"GetAttributeReal", Method, {object, attribute}, real, &GetAttributeReal, ObjectQuality},
            {"GetAttributeString", Method, {object, attribute}, text, &GetAttributeString, ObjectQuality},
            {"GetAttributeBoolean", Method, {object, attribute}, boolean, &GetAttributeBoolean, ObjectQuality},
            {"GetAttributeObject", Method, {object, attribute}, any, &GetAttributeObject, ObjectQuality},
            {"SetAttributeInteger",
             Method,
             {object, attribute, {"", integer}},
             nothing,
             &SetAttributeInteger,
             ObjectQuality},
            {"SetAttributeReal", Method, {object, attribute, {"", real}}, nothing, &SetAttributeReal, ObjectQuality},
            {"SetAttributeString",
             Method,
             {object, attribute, {"", text}},
             nothing,
             &SetAttributeString,
             ObjectQuality},
            {"SetAttributeBoolean",
             Method,
             {object, attribute, {"", boolean}},
             nothing,
             &SetAttributeBoolean,
             ObjectQuality},
            {"SetAttributeDimension",
             Method,
             {object, attribute, {"", real}, {"", text}},
             nothing,
             &SetAttributeDimension,
             ObjectQuality},
            {"SetAttributeObject",
             Method,
             {object, attribute, {"", feature}},
             nothing,
             &SetAttributeObject,
             ObjectQuality},
        });
    QarZebAddBuiltins("Standard", {{"IsASortOf", Method, {named, typeName}, boolean, &IsASortOf}});
    QarZebAddBuiltins("QarPackageMethodObject", {{"Delete", Method, {object}, nothing, &Delete, ObjectQuality}});
}

void QarZebAddExtensionFunction()
{
    QarZebAddBuiltins("QarPackageMethodObject",
                      {{"AddExtension",
                        QarIZebSignature::MethodMode,
                        {{"extentedObject", QarParmDictionary::FeatureType}, {"type", QarParmDictionary::StringType}},
                        QarZebContext::UndefinedType,
                        &AddExtension,
                        ObjectQuality}});
}
