/*
 * Finds, lists, reads and writes attributes of objects by name, as function bodies that an
 * expression calls with an argument list. A body unpacks the list with QarZebArguments, looks the
 * attribute up through Find and puts its answer into the result parameter. The typed getters share
 * Reader, which pairs a method name with a test of the attribute's type; the typed setters meet in
 * Write, which refuses attributes that a relation computes. For a product instance, Reader and
 * Write turn to its reference product. Errors go to the context's relation.
 */
#include "QarZebObjectAttributes.h"

#include "QarAttributeInfos.h"
#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIAttributesDescription.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIParmValuator.h"
#include "QarIValue.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebArguments.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebValueServices.h"
#include "QarosProduct.h"

namespace QarZebObjectAttributes
{
using Arguments = QarListValQarBaseUnknown_var;

// Errors

namespace
{
void Raise(const char* key, std::initializer_list<QarUnicodeString> parameters, const QarZebEvalContext* context)
{
    QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, key, parameters,
                                          context);
}
} // namespace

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

void RaiseSetValueOnParmWithFormula(const QarIZebParm_var& parameter, const QarZebEvalContext* context)
{
    // Both the parameter and its relation may be null; empty texts then fill the two places of the
    // message.
    const QarIParmValuator_var relation = parameter ? parameter->Relation() : QarIParmValuator_var();
    Raise("SetValueOnParmWithFormula", {parameter ? parameter->Name() : "", relation ? relation->Show() : ""}, context);
}

// Asking

namespace
{
// An instance of a product leaves its attributes to the product that it stands for.
QarBaseUnknown_var OwnerOfAttributes(const QarBaseUnknown_var& object)
{
    // The handle is null for an object that isn't a product. That case, a failed call and a
    // missing reference all end in the object itself, so callers need no test of their own.
    const QarosProduct_var product = object;
    QarosProduct* reference = nullptr;
    if (!product || FAILED(product->get_ReferenceProduct(reference)) || !reference) return object;
    return QarTake(reference);
}

QarIZebParm_var Find(const QarBaseUnknown_var& object, const QarUnicodeString& attribute)
{
    return QarZebValueServices::FindAttributeValue(object, attribute, 0);
}
} // namespace

void HasAttribute(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // An unset argument is an error and leaves the answer unset, which differs from a plain false.
    if (QarDuvEvalUnsetError::Generate(list, context, "HasAttribute")) return result->Unset();
    const QarZebArguments arguments(list);
    result->Valuate(QarZeb::Boolean(!!Find(OwnerOfAttributes(arguments.Object(1)), arguments.Text(2))));
}

void AttributeType(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    const QarZebArguments arguments(list);
    const QarIZebParm_var attribute = Find(arguments.Object(1), arguments.Text(2));
    result->Valuate(attribute ? attribute->Type()->Name() : QarUnicodeString());
}

void ListAttributeNames(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebArguments arguments(list);
    const QarUnicodeString typeName = arguments.Text(2);
    const bool isDynamicOnly = arguments.Boolean(3);
    QarIZebType_var type;
    // An empty name means no filter: type stays null, and the loop below lets attributes of
    // whatever type through. A name that isn't found ends the method with an unset result.
    if (typeName.GetLengthInChar()) {
        type = FindTypeByName(typeName, "ListAttributesError1", context);
        if (!type) return result->Unset();
    }

    QarListValQarAttributeInfos attributes;
    if (const QarIAttributesDescription_var object = arguments.Object(1)) object->List(attributes);
    QarListValQarUnicodeString names;
    for (const QarAttributeInfos& attribute : attributes) {
        const QarIZebType_var own = attribute.Type();
        // With a filter, an attribute without a type is dropped, and one of a derived type is
        // kept.
        if (type && !(own && own->IsaKindOf(type))) continue;
        if (attribute.IsDynamic() || !isDynamicOnly) names.Append(attribute.Name());
    }
    QarIList_var listed = QarParmDictionary::GetVolatileFactory()->CreateList("");
    QarZebExprServices::FillQarIListWith(listed, names);
    result->ValuateObject(listed);
}

// Reading

namespace
{
// What sets one typed getter apart from another: the method name for the unset check, the type
// that the kind error names as expected, and the test that decides. The type is held by reference,
// so a reader sees what QarParmDictionary holds at the call, not what it held when the reader was
// constructed.
struct Reader {
    const char* method;
    const QarIZebType_var& type;
    bool (*reads)(const QarIZebType_var& attributeType);

    // Null, with an error, when there is nothing that the method can read.
    QarIZebParm_var Attribute(Arguments* list, const QarZebEvalContext* context) const;
    void Read(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context) const;
};

QarIZebParm_var Reader::Attribute(Arguments* list, const QarZebEvalContext* context) const
{
    if (QarDuvEvalUnsetError::Generate(list, context, method)) return NULL_var;
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var object = arguments.Object(1);
    const QarUnicodeString name = arguments.Text(2);
    // The lookup goes to the owner, but the errors below name the object that the user passed.
    const QarIZebParm_var attribute = Find(OwnerOfAttributes(object), name);
    if (attribute && reads(attribute->Type())) return attribute;
    if (attribute)
        RaiseReadAttributeBadKind(object, name, type, attribute->Type(), context);
    else
        RaiseInexistingAttribute(object, name, context);
    return NULL_var;
}

void Reader::Read(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context) const
{
    const QarIZebParm_var attribute = Attribute(list, context);
    result->Valuate(attribute ? attribute->Value() : QarIZebInst_var());
}

bool IsReal(const QarIZebType_var& type) { return type->IsaReal(); }
bool IsBoolean(const QarIZebType_var& type) { return type == QarParmDictionary::BooleanType; }
bool IsObject(const QarIZebType_var& type) { return type->IsaKindOf(QarParmDictionary::FeatureType); }
bool IsEnumeration(const QarIZebType_var& type) { return type->IsaKindOf(QarZebContext::EnumType); }
bool IsRealOrEnumeration(const QarIZebType_var& type) { return IsReal(type) || IsEnumeration(type); }
bool IsTextOrEnumeration(const QarIZebType_var& type) { return type->IsaString() || IsEnumeration(type); }

// The integer getter also accepts reals and enumerations, though its kind error names the integer
// type as expected. An enumeration can be read both as an integer and as a text.
const Reader integerReader{"GetAttributeInteger", QarParmDictionary::IntegerType, &IsRealOrEnumeration},
    realReader{"GetAttributeReal", QarParmDictionary::RealType, &IsReal},
    textReader{"GetAttributeString", QarParmDictionary::StringType, &IsTextOrEnumeration},
    booleanReader{"GetAttributeBoolean", QarParmDictionary::BooleanType, &IsBoolean},
    objectReader{"GetAttributeObject", QarParmDictionary::FeatureType, &IsObject};
} // namespace

void GetAttributeInteger(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    integerReader.Read(list, result, context);
}

void GetAttributeReal(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    realReader.Read(list, result, context);
}

void GetAttributeString(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    textReader.Read(list, result, context);
}

void GetAttributeBoolean(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    booleanReader.Read(list, result, context);
}

void GetAttributeObject(Arguments* list, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // Takes the parameter instead of calling Read, since the object has to be pulled out of the
    // value. An error and an absent value both end in a null object, which QarZebReturnObject
    // still receives.
    const QarIZebParm_var attribute = objectReader.Attribute(list, context);
    const QarIZebInst_var value = attribute ? attribute->Value() : QarIZebInst_var();
    QarZebReturnObject(value ? value->AsObject() : QarBaseUnknown_var(), result, context);
}

// Writing

namespace
{
void Write(Arguments* list, const QarIZebParm_var& value, const QarIZebType_var& type, const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(list, context, "SetAttribute")) return;
    const QarZebArguments arguments(list);
    const QarBaseUnknown_var object = arguments.Object(1);
    const QarUnicodeString name = arguments.Text(2);
    const QarIZebParm_var attribute = Find(object, name);
    // An attribute with a relation gets its value from there, so the user sees an error with that
    // formula instead. A missing attribute isn't refused here; SetAttributeValue deals with it.
    if (attribute && attribute->Relation()) return RaiseSetValueOnParmWithFormula(attribute, context);
    QarZeb::Boolean unchanged = QarZeb::False;
    QarZebExprServices::SetAttributeValue(OwnerOfAttributes(object), name, value, QarZeb::True, context, unchanged,
                                          type);
}
} // namespace

void SetAttributeInteger(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    Write(list, QarZebArguments(list).Parameter(3), QarParmDictionary::IntegerType, context);
}

void SetAttributeReal(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    Write(list, QarZebArguments(list).Parameter(3), QarParmDictionary::RealType, context);
}

void SetAttributeString(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    Write(list, QarZebArguments(list).Parameter(3), QarParmDictionary::StringType, context);
}

void SetAttributeBoolean(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    Write(list, QarZebArguments(list).Parameter(3), QarParmDictionary::BooleanType, context);
}

void SetAttributeDimension(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    // This check comes first although Write has its own: AsReal below needs a value in the third
    // argument, and the check is given this method's name.
    if (QarDuvEvalUnsetError::Generate(list, context, "SetAttributeDimension")) return;
    const QarZebArguments arguments(list);
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(arguments.Text(4));
    if (!magnitude) return;
    // The plain number becomes a dimension of the magnitude named by the fourth argument, under
    // the attribute's name. Write gets no type, as the new parameter already carries its
    // magnitude.
    const QarIZebParm_var value = QarParmDictionary::GetVolatileFactory()->CreateDimension(
        magnitude, arguments.Text(2), arguments.Parameter(3)->Value()->AsReal());
    Write(list, value, NULL_var, context);
}

// Unlike the others it also writes NULL, and what the object takes but doesn't give.
void SetAttributeObject(Arguments* list, const QarIZebParm_var&, const QarZebEvalContext* context)
{
    // There is no check for unset arguments at this point, since it would refuse NULL.
    const QarZebArguments arguments(list);
    const QarIInstance_var object = arguments.Object(1);
    if (!object) return;
    const QarUnicodeString name = arguments.Text(2);
    const QarIZebParm_var value = arguments.Parameter(3), attribute = Find(object, name);
    const bool isReadOnly = attribute && attribute->IsReadOnly();
    // A read-only attribute skips SetValue, and a failed SetValue falls through, so both end in
    // Write. There the unset check applies after all: a NULL that SetValue doesn't take becomes an
    // error.
    if (isReadOnly || FAILED(object->SetValue(name, value)))
        Write(list, value, QarParmDictionary::FeatureType, context);
}
} // namespace QarZebObjectAttributes
