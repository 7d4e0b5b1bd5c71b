#include "QarZebObjectAttributes.h"

#include "QarAttributeInfos.h"
#include "QarDuvEvaluationError.h"
#include "QarIAlias.h"
#include "QarIAttributesDescription.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIParmValuator.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelation.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebExprServices.h"
#include "QarZebValueServices.h"
#include "QarosProduct.h"

using Arguments = QarListValQarBaseUnknown_var;

// Errors

namespace
{
void Raise(const QarString& catalog, const char* key, std::initializer_list<QarUnicodeString> parameters,
           const QarZebEvalContext* context)
{
    const QarUnicodeString text = QarGetNlsString(catalog, key, parameters);
    if (context)
        QarDuvEvaluationError(context, text).Throw();
    else // a unit check evaluates without one
        QarDuvEvaluationError(QarIZebNaming_var(), text).Throw();
}

QarUnicodeString AliasOf(const QarBaseUnknown_var& object)
{
    const QarIAlias_var named = object;
    return named ? named->GetAlias() : QarUnicodeString();
}
} // namespace

void QarZebObjectAttributes::RaiseReadAttributeBadKind(const QarBaseUnknown_var& object,
                                                       const QarUnicodeString& attribute,
                                                       const QarIZebType_var& expected, const QarIZebType_var& actual,
                                                       const QarZebEvalContext* context)
{
    Raise(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "ReadAttributeBadKind",
          {attribute, AliasOf(object), actual->Name(), expected->Name()}, context);
}

void QarZebObjectAttributes::RaiseInexistingAttribute(const QarBaseUnknown_var& object,
                                                      const QarUnicodeString& attribute,
                                                      const QarZebEvalContext* context)
{
    Raise(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "InexistingAttribute",
          {attribute, AliasOf(object)}, context);
}

void QarZebObjectAttributes::RaiseSetValueOnParmWithFormula(const QarIZebParm_var& parameter,
                                                            const QarZebEvalContext* context)
{
    const QarIZebRelation_var relation = parameter ? parameter->Relation() : QarIParmValuator_var();
    Raise(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "SetValueOnParmWithFormula",
          {parameter ? parameter->Name() : "", relation ? relation->Show() : ""}, context);
}

// What the methods work on

namespace
{
QarIZebInst_var ValueOf(const Arguments& arguments, int i) { return QarIZebParm_var(arguments[i])->Value(); }
QarBaseUnknown_var ObjectOf(const Arguments& arguments) { return ValueOf(arguments, 1)->AsObject(); }
QarUnicodeString AttributeOf(const Arguments& arguments) { return ValueOf(arguments, 2)->AsString(); }

// An instance of a product leaves its attributes to the product that it stands for.
QarBaseUnknown_var OwnerOfAttributes(const QarBaseUnknown_var& object)
{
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

void QarZebObjectAttributes::HasAttribute(Arguments* arguments, const QarIZebParm_var& result,
                                          const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(arguments, context, "HasAttribute")) return;
    const QarIZebParm_var attribute = Find(OwnerOfAttributes(ObjectOf(*arguments)), AttributeOf(*arguments));
    result->Valuate(QarZeb::Boolean(!!attribute));
}

void QarZebObjectAttributes::AttributeType(Arguments* arguments, const QarIZebParm_var& result,
                                           const QarZebEvalContext*)
{
    const QarIZebParm_var attribute = Find(QarIInstance_var(ObjectOf(*arguments)), AttributeOf(*arguments));
    result->Valuate(attribute ? attribute->Type()->Name() : QarUnicodeString());
}

void QarZebObjectAttributes::ListAttributeNames(Arguments* arguments, const QarIZebParm_var& result,
                                                const QarZebEvalContext* context)
{
    const QarIInstance_var object = ObjectOf(*arguments);
    const QarUnicodeString filter = ValueOf(*arguments, 2)->AsString();
    const bool isDynamicOnly = ValueOf(*arguments, 3)->AsBoolean();
    const QarIZebType_var type = QarParmDictionary::FindType(filter);
    if (filter.GetLengthInChar() && !type)
        return Raise(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName, "ListAttributesError1", {filter},
                     context);

    QarListValQarAttributeInfos attributes;
    if (const QarIAttributesDescription_var description = object) description->List(attributes);
    QarListValQarUnicodeString names;
    for (const QarAttributeInfos& attribute : attributes) {
        const bool isOfType = !type || QarIZebType_var(attribute.Type())->IsaKindOf(type);
        if (isOfType && (attribute.IsDynamic() || !isDynamicOnly)) names.Append(attribute.Name());
    }
    QarIList_var list = QarParmDictionary::GetVolatileFactory()->CreateList("");
    QarZebExprServices::FillQarIListWith(list, names);
    result->ValuateObject(list);
}

// Reading

namespace
{
struct Reader {
    const char* method;
    const QarIZebType_var& type;
    bool (*accepts)(const QarIZebType_var& type);

    // Null, with an error, when there is nothing that the method can read.
    QarIZebParm_var Attribute(Arguments& arguments, const QarZebEvalContext* context) const;
    void Read(Arguments& arguments, const QarIZebParm_var& result, const QarZebEvalContext* context) const;
};

QarIZebParm_var Reader::Attribute(Arguments& arguments, const QarZebEvalContext* context) const
{
    if (QarDuvEvalUnsetError::Generate(&arguments, context, method)) return NULL_var;
    const QarBaseUnknown_var object = ObjectOf(arguments);
    const QarUnicodeString name = AttributeOf(arguments);
    const QarIZebParm_var attribute = Find(OwnerOfAttributes(object), name);
    if (attribute && accepts(attribute->Type())) return attribute;
    if (attribute)
        QarZebObjectAttributes::RaiseReadAttributeBadKind(object, name, type, attribute->Type(), context);
    else
        QarZebObjectAttributes::RaiseInexistingAttribute(object, name, context);
    return NULL_var;
}

void Reader::Read(Arguments& arguments, const QarIZebParm_var& result, const QarZebEvalContext* context) const
{
    const QarIZebParm_var attribute = Attribute(arguments, context);
    result->Valuate(attribute ? attribute->Value() : QarIZebInst_var());
}

bool IsEnumeration(const QarIZebType_var& type) { return type->IsaKindOf(QarZebContext::EnumType); }
} // namespace

void QarZebObjectAttributes::GetAttributeInteger(Arguments* arguments, const QarIZebParm_var& result,
                                                 const QarZebEvalContext* context)
{
    const auto accepts = [](const QarIZebType_var& type) { return type->IsaReal() || IsEnumeration(type); };
    Reader{"GetAttributeInteger", QarParmDictionary::IntegerType, accepts}.Read(*arguments, result, context);
}

void QarZebObjectAttributes::GetAttributeReal(Arguments* arguments, const QarIZebParm_var& result,
                                              const QarZebEvalContext* context)
{
    const auto accepts = [](const QarIZebType_var& type) -> bool { return type->IsaReal(); };
    Reader{"GetAttributeReal", QarParmDictionary::RealType, accepts}.Read(*arguments, result, context);
}

void QarZebObjectAttributes::GetAttributeString(Arguments* arguments, const QarIZebParm_var& result,
                                                const QarZebEvalContext* context)
{
    const auto accepts = [](const QarIZebType_var& type) { return type->IsaString() || IsEnumeration(type); };
    Reader{"GetAttributeString", QarParmDictionary::StringType, accepts}.Read(*arguments, result, context);
}

void QarZebObjectAttributes::GetAttributeBoolean(Arguments* arguments, const QarIZebParm_var& result,
                                                 const QarZebEvalContext* context)
{
    const auto accepts = [](const QarIZebType_var& type) { return type == QarParmDictionary::BooleanType; };
    Reader{"GetAttributeBoolean", QarParmDictionary::BooleanType, accepts}.Read(*arguments, result, context);
}

void QarZebObjectAttributes::GetAttributeObject(Arguments* arguments, const QarIZebParm_var& result,
                                                const QarZebEvalContext* context)
{
    const auto accepts = [](const QarIZebType_var& type) -> bool {
        return type->IsaKindOf(QarParmDictionary::FeatureType);
    };
    const Reader reader{"GetAttributeObject", QarParmDictionary::FeatureType, accepts};
    const QarIZebParm_var attribute = reader.Attribute(*arguments, context);
    const QarIZebInst_var value = attribute ? attribute->Value() : QarIZebInst_var();
    const QarBaseUnknown_var object = value ? value->AsObject() : QarBaseUnknown_var();
    if (context && object)
        context->ValuateResult(object);
    else
        result->ValuateObject(object);
}

// Writing

namespace
{
void Write(Arguments& arguments, const QarIZebParm_var& value, const QarIZebType_var& type,
           const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(&arguments, context, "SetAttribute")) return;
    const QarBaseUnknown_var object = ObjectOf(arguments);
    const QarUnicodeString name = AttributeOf(arguments);
    const QarIZebParm_var attribute = Find(object, name);
    if (attribute && attribute->Relation())
        return QarZebObjectAttributes::RaiseSetValueOnParmWithFormula(attribute, context);
    QarZeb::Boolean unchanged = QarZeb::False;
    QarZebExprServices::SetAttributeValue(OwnerOfAttributes(object), name, value, QarZeb::True, context, unchanged,
                                          type);
}
} // namespace

void QarZebObjectAttributes::SetAttributeInteger(Arguments* arguments, const QarIZebParm_var&,
                                                 const QarZebEvalContext* context)
{
    Write(*arguments, (*arguments)[3], QarParmDictionary::IntegerType, context);
}

void QarZebObjectAttributes::SetAttributeReal(Arguments* arguments, const QarIZebParm_var&,
                                              const QarZebEvalContext* context)
{
    Write(*arguments, (*arguments)[3], QarParmDictionary::RealType, context);
}

void QarZebObjectAttributes::SetAttributeString(Arguments* arguments, const QarIZebParm_var&,
                                                const QarZebEvalContext* context)
{
    Write(*arguments, (*arguments)[3], QarParmDictionary::StringType, context);
}

void QarZebObjectAttributes::SetAttributeBoolean(Arguments* arguments, const QarIZebParm_var&,
                                                 const QarZebEvalContext* context)
{
    Write(*arguments, (*arguments)[3], QarParmDictionary::BooleanType, context);
}

void QarZebObjectAttributes::SetAttributeDimension(Arguments* arguments, const QarIZebParm_var&,
                                                   const QarZebEvalContext* context)
{
    if (QarDuvEvalUnsetError::Generate(arguments, context, "SetAttributeDimension")) return;
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(ValueOf(*arguments, 4)->AsString());
    if (!magnitude) return;
    const double value = ValueOf(*arguments, 3)->AsReal();
    Write(*arguments,
          QarParmDictionary::GetVolatileFactory()->CreateDimension(magnitude, AttributeOf(*arguments), value), NULL_var,
          context);
}

void QarZebObjectAttributes::SetAttributeObject(Arguments* arguments, const QarIZebParm_var&,
                                                const QarZebEvalContext* context)
{
    const QarIInstance_var object = ObjectOf(*arguments);
    if (!object) return;
    const QarUnicodeString name = AttributeOf(*arguments);
    const QarIZebParm_var value = (*arguments)[3], attribute = Find(object, name);
    const bool isReadOnly = attribute && attribute->IsReadOnly();
    if (isReadOnly || FAILED(object->SetValue(name, value)))
        Write(*arguments, value, QarParmDictionary::FeatureType, context);
}
