/*
 * Answers questions about values, types and objects whose kind the caller doesn't know. Assigning
 * an object to a handle of another interface is the query: a null handle means that the object
 * doesn't answer it, so the code tests the handle before using it. A parameter is asked first,
 * then an instance, then the object itself.
 */
#include "QarZebValueServices.h"

#include "QarIInstance.h"
#include "QarIType.h"
#include "QarIValue.h"
#include "QarIZebInst.h"
#include "QarParmDictionary.h"
#include "QarZebChildParameter.h"
#include "QarZebContext.h"

int QarZebValueServices::RelativeCompare(const QarIZebInst_var& a, const QarIZebInst_var& b)
{
    // Two nulls count as equal, a null and a value as different. Compare runs only when both are
    // there.
    return a && b ? bool(a->Compare(b)) : !a && !b;
}

QarZebValueServices::ComparisonResult QarZebValueServices::CompareValues(const QarIZebInst_var& a,
                                                                         const QarIZebInst_var& b)
{
    return RelativeCompare(a, b) ? Equal : Different;
}

QarZeb::Boolean QarZebValueServices::IsSupporting(const QarIZebType_var& type, const QarBaseUnknown_var& object, int)
{
    if (!type || !object) return QarZeb::False;
    if (type == QarZebContext::ObjectType) return QarZeb::True;
    QarBaseUnknown_var tested = object;
    if (const QarIZebParm_var parameter = object) {
        const QarIZebInst_var value = parameter->Value();
        if (value) tested = value->AsObject();
        // A parameter without a value, or whose value gives no object, is judged by its declared
        // type. Otherwise the value's object replaces the parameter in the tests below.
        if (!value || !tested) return parameter->Type()->IsaKindOf(type);
    }
    const QarIInstance_var instance = tested;
    return (instance && QarTake(instance->IsSupporting(type))) || MainType(tested)->IsaKindOf(type);
}

QarZeb::Boolean QarZebValueServices::IsValuationCompatible(const QarIZebType_var& a, const QarIZebType_var& b)
{
    if (!a || !b) return QarZeb::False;
    return a == b || a->IsaKindOf(b) || b->IsaKindOf(a) || (a->IsaReal() && b->IsaReal());
}

QarIZebType_var QarZebValueServices::MainType(const QarBaseUnknown_var& object)
{
    QarIZebType_var type;
    if (const QarIZebParm_var parameter = object)
        type = parameter->Type();
    else if (const QarIInstance_var instance = object)
        type = QarTake(instance->Type());
    else
        type = object; // what users make answers for its type
    return type ? type : QarParmDictionary::FeatureType;
}

QarIZebParm_var QarZebValueServices::FindAttributeValue(const QarBaseUnknown_var& object, const QarUnicodeString& name,
                                                        int)
{
    // An instance's own attribute wins. A name that gives no parameter there falls through to the
    // children.
    if (const QarIInstance_var instance = object)
        if (const QarIZebParm_var attribute = QarTake(instance->GetValue(name))) return attribute;
    return QarZebFindChildParameter(object, name);
}

QarZeb::Boolean QarZebValueServices::ParameterNameAlreadyExists(const QarUnicodeString& name,
                                                                const QarIParmPublisher_var& publisher)
{
    return QarZebHasParameterBelow(publisher, name);
}

double QarZebValueServices::MKSToModel(double value, const QarIZebType_var& type)
{
    // Compares with the type itself, so a type derived from it is returned unchanged. A length of
    // 0.025 becomes 25.
    if (type == QarParmDictionary::LengthType) return value * 1000.0;
    if (type == QarParmDictionary::AngleType) return value * 57.29577951309679;
    return value;
}

double QarZebValueServices::ModelToMKS(double value, const QarIZebType_var& type)
{
    if (type == QarParmDictionary::LengthType) return value / 1000.0;
    // The reciprocal of the factor in MKSToModel, to the digits written. Change both together, or
    // a value drifts with each round trip.
    if (type == QarParmDictionary::AngleType) return value * 0.01745329251993889;
    return value;
}
