/*
 * Registers the expression language's methods on objects and supplies their bodies. The two
 * functions at the end hand tables to QarZebAddBuiltins that tie a method's name and signature to
 * a body, and a body unpacks its argument list by position with QarZebArguments. Attribute access
 * goes through Find, which calls QarZebWaitingRelations before a value is used; the getters then
 * rely on a Reader, and the setters on Write, which asks for permission and compares units. The
 * remaining bodies name, test, update, delete or extend the object itself.
 */
#include "QarAttributeInfos.h"
#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIAttributesDescription.h"
#include "QarIInstance.h"
#include "QarIInstanciation.h"
#include "QarIList.h"
#include "QarISpecObject.h"
#include "QarIValue.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebSolve.h"
#include "QarInstanciationContextImpl.h"
#include "QarParmDictionary.h"
#include "QarReferenceProduct.h"
#include "QarZebArguments.h"
#include "QarZebBuiltins.h"
#include "QarZebContext.h"
#include "QarZebEngine.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebMaySet.h"
#include "QarZebOperatorUnits.h"
#include "QarZebParmServices.h"
#include "QarZebScriptScreen.h"
#include "QarZebServices.h"
#include "QarZebStandardCheckMagnitude.h"
#include "QarZebValueServices.h"
#include "QarZebWaitingRelations.h"

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

// Errors of attributes

void Raise(const char* key, std::initializer_list<QarUnicodeString> parameters, const QarZebEvalContext* context)
{
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, key, parameters,
                                          context);
}

void RaiseReadAttributeBadKind(const QarBaseUnknown_var& object, const QarUnicodeString& attribute,
                               const QarIZebType_var& expected, const QarIZebType_var& actual,
                               const QarZebEvalContext* context)
{
    Raise("ReadAttributeBadKind", {attribute, QarAliasOf(object), actual->Name(), expected->Name()}, context);
}

void RaiseInexistingAttribute(const QarBaseUnknown_var& object, const QarUnicodeString& attribute,
                              const QarZebEvalContext* context)
{
    Raise("InexistingAttribute", {attribute, QarAliasOf(object)}, context);
}

// Asking for attributes

QarIZebParm_var Find(const QarBaseUnknown_var& object, const QarUnicodeString& attribute)
{
    const QarIZebParm_var found = QarZebValueServices::FindAttributeValue(object, attribute, 0);
    // This stands before the return, so that callers look at the type and value after the waiting
    // relations had their turn.
    QarZebWaitingRelations::RunBefore(found);
    return found;
}

void HasAttribute(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "HasAttribute")) return;
    const QarZebArguments arguments(list);
    result->Valuate(QarZeb::Boolean(!!Find(QarReferenceProduct(arguments.Object(1)), arguments.Text(2))));
}

void AttributeType(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarZebArguments arguments(list);
    const QarIZebParm_var attribute = Find(arguments.Object(1), arguments.Text(2));
    // An attribute that isn't found gives an empty text, not an error.
    result->Valuate(attribute ? attribute->Type()->Name() : QarUnicodeString());
}

void ListAttributeNames(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarUnicodeString typeName = arguments.Text(2);
    const bool isDynamicOnly = arguments.Boolean(3);
    QarIZebType_var type;
    // The filter is optional: with an empty name, type stays null and the loop tests nothing but
    // DynamicOnly. A name that FindTypeByName doesn't find ends the method before the result is
    // touched.
    if (typeName.GetLengthInChar()) {
        type = FindTypeByName(typeName, "ListAttributesError1", context);
        if (!type) return;
    }

    QarListValQarAttributeInfos attributes;
    if (const QarIAttributesDescription_var object = arguments.Object(1)) object->List(attributes);
    QarListValQarUnicodeString names;
    for (const QarAttributeInfos& attribute : attributes) {
        const QarIZebType_var own = attribute.Type();
        // A filter keeps attributes of the type and of types derived from it, and drops those
        // without a type.
        if (type && !(own && own->IsaKindOf(type))) continue;
        if (attribute.IsDynamic() || !isDynamicOnly) names.Append(attribute.Name());
    }
    QarIList_var listed = QarParmDictionary::GetVolatileFactory()->CreateList("");
    QarZebExprServices::FillQarIListWith(listed, names);
    result->ValuateObject(listed);
}

// Reading attributes

struct Reader {
    const char* method;
    // A reference to the dictionary's entry, not a copy, so the type is read when an error needs
    // it and not when the reader is constructed.
    const QarIZebType_var& type;
    bool (*reads)(const QarIZebType_var& attributeType);

    // Null, with an error, when there is nothing that the method can read.
    QarIZebParm_var Attribute(Arguments* list, const QarZebEvalContext* context) const;
    bool Reads(const QarIZebType_var& attributeType, const QarBaseUnknown_var& object,
               const QarUnicodeString& name) const;
    void Read(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context) const;
};

QarIZebParm_var Reader::Attribute(Arguments* list, const QarZebEvalContext* context) const
{
    if (QarDuvEvalUnsetError::Generate(list, context, method)) return NULL_var;
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var object = arguments.Object(1);
    const QarUnicodeString name = arguments.Text(2);
    // The lookup and the declared type both use the owner, while the errors name the object that
    // the user passed.
    const QarBaseUnknown_var owner = QarReferenceProduct(object);
    const QarIZebParm_var attribute = Find(owner, name);
    if (attribute && Reads(attribute->Type(), owner, name)) return attribute;
    if (attribute)
        RaiseReadAttributeBadKind(object, name, type, attribute->Type(), context);
    else
        RaiseInexistingAttribute(object, name, context);
    return NULL_var;
}

bool Reader::Reads(const QarIZebType_var& attributeType, const QarBaseUnknown_var& object,
                   const QarUnicodeString& name) const
{
    // The type of the found parameter can differ from the one that the object declares, so a
    // refusal is tried again with the declared type. If the parameter isn't a text but the
    // attribute is declared as one, GetAttributeString still reads it. Without a declaration the
    // refusal stands.
    if (reads(attributeType)) return true;
    const QarIZebType_var declared = QarZebExprServices::DeclaredAttributeType(object, name);
    return declared && reads(declared);
}

void Reader::Read(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context) const
{
    if (const QarIZebParm_var attribute = Attribute(list, context)) result->Valuate(attribute->Value());
}

bool IsReal(const QarIZebType_var& type) { return type->IsaReal(); }
bool IsBoolean(const QarIZebType_var& type) { return type == QarParmDictionary::BooleanType; }
bool IsObject(const QarIZebType_var& type) { return type->IsaKindOf(QarParmDictionary::FeatureType); }
bool IsEnumeration(const QarIZebType_var& type) { return type->IsaKindOf(QarZebContext::EnumType); }
bool IsRealOrEnumeration(const QarIZebType_var& type) { return IsReal(type) || IsEnumeration(type); }
bool IsTextOrEnumeration(const QarIZebType_var& type) { return type->IsaString() || IsEnumeration(type); }

// These serve as template arguments of GetAttribute below, which needs objects of static storage.
// The integer getter also accepts reals and enumerations, and an enumeration can be read as a text
// too.
const Reader integerReader{"GetAttributeInteger", QarParmDictionary::IntegerType, &IsRealOrEnumeration},
    realReader{"GetAttributeReal", QarParmDictionary::RealType, &IsReal},
    textReader{"GetAttributeString", QarParmDictionary::StringType, &IsTextOrEnumeration},
    booleanReader{"GetAttributeBoolean", QarParmDictionary::BooleanType, &IsBoolean},
    objectReader{"GetAttributeObject", QarParmDictionary::FeatureType, &IsObject};

// The table takes plain functions, which have no room for a reader, so the reader is a template
// argument and GetAttribute<realReader> is a function of its own.
template <const Reader& reader>
void GetAttribute(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    reader.Read(list, result, context);
}

void GetAttributeObject(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    QarZebReturnObject(QarZebExprServices::ObjectIn(objectReader.Attribute(list, context)), result, context);
}

// Writing attributes

void Write(Arguments* list, const QarIZebParm_var& value, const QarIZebType_var& type, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "SetAttribute")) return;
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var object = arguments.Object(1);
    const QarUnicodeString name = arguments.Text(2);
    const QarIZebParm_var attribute = Find(object, name);
    // Asked before anything is created or written; a refusal ends the method with the attribute
    // unchanged. The attribute may be null here.
    if (!QarZebMaySetAttribute(attribute, context)) return;
    // The unit check needs a parameter to compare with. A found attribute serves itself. For a
    // missing one with a known type, a volatile parameter stands in, so SetAttributeReal on a new
    // name is checked against a fresh real. A missing one without a type, as from SetDimension,
    // leaves target null, and the check is skipped.
    const QarIZebParm_var target =
        attribute || !type ? attribute : QarParmDictionary::GetVolatileFactory()->CreateParm(type, name);
    if (target && !QarZebTakesUnit(target, value, context)) return;
    QarZeb::Boolean unchanged = QarZeb::False;
    QarZebExprServices::SetAttributeValue(QarReferenceProduct(object), name, value, QarZeb::True, context, unchanged,
                                          type);
}

// The type is a template argument by reference, so the function reads the dictionary's entry at
// the call and still fits the table's plain function pointer.
template <const QarIZebType_var& type>
void SetAttribute(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    Write(list, QarZebArguments(list).Parameter(3), type, context);
}

void SetDimension(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "SetAttributeDimension")) return;
    const QarZebArguments arguments(list);
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(arguments.Text(4));
    if (!magnitude) return;
    const QarIZebParm_var value =
        QarParmDictionary::GetVolatileFactory()->CreateDimension(magnitude, arguments.Text(2), arguments.Real(3));
    // Two unit checks follow one another: here the argument as the user gave it against the
    // magnitude named by the fourth argument, then in Write the new dimension against the
    // attribute. Both have to agree before anything is written.
    if (QarZebTakesUnit(value, arguments.Parameter(3), context)) Write(list, value, NULL_var, context);
}

// Unlike the methods for other types, this one also writes NULL, and attributes that the object doesn't let read.
void SetAttributeObject(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    // A check for unset arguments at the start would refuse NULL, so there is none.
    const QarZebArguments arguments(list);
    const QarIInstance_var object = arguments.Object(1);
    if (!object) return;
    const QarUnicodeString name = arguments.Text(2);
    const QarIZebParm_var value = arguments.Parameter(3), attribute = Find(object, name);
    const bool isReadOnly = attribute && attribute->IsReadOnly();
    // SetValue is tried unless the attribute is known to be read-only, hence also for one that
    // Find doesn't know. Otherwise, or when SetValue fails, Write takes over with its own checks,
    // and there an unset value is an error.
    if (isReadOnly || FAILED(object->SetValue(name, value)))
        Write(list, value, QarParmDictionary::FeatureType, context);
}

// Objects themselves

void RaiseOfObject(const char* key, std::initializer_list<QarUnicodeString> parameters,
                   const QarZebEvalContext* context)
{
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, key, parameters,
                                          context);
}

void Name(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarBaseUnknown_var object = QarZebArguments(list).Object(1);
    QarZebFoundObjects::NoteRead(object);
    result->Valuate(QarAliasOf(object));
}

void IsSupporting(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "IsSupporting")) return;
    const QarZebArguments arguments(list);
    const QarIZebType_var type = QarParmDictionary::FindType(arguments.Text(2));
    result->Valuate(QarZeb::Boolean(QarZebExprServices::IsaKindOfObject(arguments.Object(1), type) != 0));
}

void IsASortOf(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarZebArguments arguments(list);
    const QarIInstance_var instance = arguments.Object(1);
    const QarIType_var type = QarParmDictionary::FindType(arguments.Text(2));
    // The order of the tests matters: an object that is no instance, or an unknown type name,
    // answers false before IsSupporting is called. That call returns a pointer, which QarTake puts
    // into a handle, and a handle that isn't null means yes.
    result->Valuate(QarZeb::Boolean(instance && type && QarTake(instance->IsSupporting(type))));
}

void Update(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "Update")) return;
    const QarBaseUnknown_var object = QarZebArguments(list).Object(1);
    const auto raise = [&](const char* key) { RaiseOfObject(key, {QarAliasOf(object)}, context); };
    const QarISpecObject_var feature = object;
    // A solver is preferred even when the object is a feature as well. Other features are updated
    // if QarJuxVersion17 is set, and what is left gets the error of objects that can't be updated.
    if (const QarIZebSolve_var solved = object) {
        // Compared with S_OK instead of tested with FAILED, so a success code such as S_FALSE
        // counts as an error as well.
        if (solved->Solve() != S_OK) raise("SolveFailed");
    } else if (feature && QarJuxVersion17) {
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
    if (!object || !QarZebMayChangeProgram(object)) return;
    // Taken before the deletion, because the error needs the name at a time when the object may be
    // gone.
    const QarUnicodeString name = QarAliasOf(object);
    // After a successful deletion the argument's parameter is unset, so that it no longer refers
    // to the deleted object.
    if (FAILED(QarZebServices::DeleteObject(object)))
        RaiseOfObject("DeleteImpossible", {name}, context);
    else
        arguments.Parameter(1)->Unset();
}

void AddExtension(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var object = arguments.Object(1);
    const QarIInstance_var extended = object;
    const QarUnicodeString typeName = arguments.Text(2);
    // The error names the type asked for, the object and the object's own type, which is empty for
    // an object that is no instance.
    const auto raise = [&](const char* key) {
        const QarIType_var type = extended ? QarTake(extended->Type()) : QarIType_var();
        RaiseOfObject(key, {typeName, QarAliasOf(object), type ? type->Name() : ""}, context);
    };

    const QarIZebType_var type = QarParmDictionary::FindType(typeName);
    QarIInstance_var extension;
    // Three failures are told apart: a name that no type bears gives AddExtensionError1, a type
    // that can't instantiate gives AddExtensionError2, and an attempt that fails or yields nothing
    // gives AddExtensionError3. The first two are raised when there is a context.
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
    constexpr auto Method = QarIZebSignature::MethodMode;
    constexpr auto Object = ObjectQuality;
    constexpr auto NoFlag = QarZebTrait::NoFlag, Hidden = QarZebTrait::Hidden, Reads = QarZebTrait::ReadsByName,
                   Sets = QarZebTrait::SetsAttribute;
    constexpr auto check = &QarZebStandardCheckMagnitude;
    // References, not copies: bound to static objects, they can serve as template arguments of
    // SetAttribute in the table below.
    const QarIZebType_var &integer = QarParmDictionary::IntegerType, &real = QarParmDictionary::RealType,
                          &text = QarParmDictionary::StringType, &boolean = QarParmDictionary::BooleanType,
                          &feature = QarParmDictionary::FeatureType, &list = QarParmDictionary::ListType,
                          &nothing = QarParmDictionary::VoidType, &any = QarZebContext::UndefinedType;
    const QarZebBuiltinArgument object{"", feature}, named{"feature", feature}, described{"Feature", feature},
        typeName{"typeName", text}, filter{"TypeFilter", text}, dynamic{"DynamicOnly", boolean}, name{"", text},
        toInteger{"", integer}, toReal{"", real}, toText{"", text}, toBoolean{"", boolean}, toObject{"", feature},
        kind{"", text};

    // The bodies find their arguments by position, so the order in a row has to match them: the
    // object first, the name second, the value third and, for SetAttributeDimension, the
    // magnitude's name fourth. GetAttributeObject declares the undefined type as its result, since
    // the kind of object is known when it runs.
    QarZebAddBuiltins(
        "QarPackageMethodObject",
        {
            {"Name", Method, {named}, text, &Name, Object, Hidden, check},
            {"IsSupporting", Method, {named, typeName}, boolean, &IsSupporting, Object, NoFlag, check},
            {"AttributeType", Method, {described, {"AttributeName", text}}, text, &AttributeType},
            {"ListAttributeNames", Method, {described, filter, dynamic}, list, &ListAttributeNames},
            {"Update", Method, {named}, nothing, &Update, Object, NoFlag, check},
            {"HasAttribute", Method, {object, name}, boolean, &HasAttribute, Object},
            {"GetAttributeInteger", Method, {object, name}, integer, &GetAttribute<integerReader>, Object, Reads},
            {"GetAttributeReal", Method, {object, name}, real, &GetAttribute<realReader>, Object, Reads},
            {"GetAttributeString", Method, {object, name}, text, &GetAttribute<textReader>, Object, Reads},
            {"GetAttributeBoolean", Method, {object, name}, boolean, &GetAttribute<booleanReader>, Object, Reads},
            {"GetAttributeObject", Method, {object, name}, any, &GetAttributeObject, Object, Reads},
            {"SetAttributeInteger", Method, {object, name, toInteger}, nothing, &SetAttribute<integer>, Object, Sets},
            {"SetAttributeReal", Method, {object, name, toReal}, nothing, &SetAttribute<real>, Object, Sets},
            {"SetAttributeString", Method, {object, name, toText}, nothing, &SetAttribute<text>, Object, Sets},
            {"SetAttributeBoolean", Method, {object, name, toBoolean}, nothing, &SetAttribute<boolean>, Object, Sets},
            {"SetAttributeDimension", Method, {object, name, toReal, kind}, nothing, &SetDimension, Object, Sets},
            {"SetAttributeObject", Method, {object, name, toObject}, nothing, &SetAttributeObject, Object, Sets},
        });
    QarZebAddBuiltins("Standard", {{"IsASortOf", Method, {named, typeName}, boolean, &IsASortOf}});
    QarZebAddBuiltins("QarPackageMethodObject", {{"Delete", Method, {object}, nothing, &Delete, Object}});
}

// AddExtension is registered by a call of its own, apart from the methods above. Its result has
// the undefined type, because what comes back depends on the text of the second argument.
void QarZebAddExtensionFunction()
{
    constexpr auto Method = QarIZebSignature::MethodMode;
    const QarIZebType_var& any = QarZebContext::UndefinedType;
    const QarZebBuiltinArgument extended{"extentedObject", QarParmDictionary::FeatureType},
        type{"type", QarParmDictionary::StringType};
    QarZebAddBuiltins(
        "QarPackageMethodObject",
        {{"AddExtension", Method, {extended, type}, any, &AddExtension, ObjectQuality, QarZebTrait::Acts}});
}
