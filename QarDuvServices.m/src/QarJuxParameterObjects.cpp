/*
 * Tells what a parameter or another object stands for and whether it fits a use. Helpers first
 * step from a selector to its parameter, or from a parameter to the object in its value; the tests
 * for access, type and deletion then run on what was found. The entry points for dimensions share
 * these helpers, so they agree on what is editable and what is a length or angle.
 */
#include "QarIAlias.h"
#include "QarIParmSelector.h"
#include "QarIZebFeature.h"
#include "QarIZebRelation.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebDrivers.h"
#include "QarZebParmFunctions.h"

int QarJuxServices::IsaDeletedFeature(const QarBaseUnknown_var& object)
{
    QarISpecObject_var feature = object;
    // An object that is no spec object itself may be a parameter that holds one.
    if (!feature) feature = QarZebExprServices::ObjectIn(object);
    return feature && feature->GetStartUp() == QarZebContext::DeletedFeatureStartUp;
}

QarZeb::Boolean QarJuxServices::UnderlyingSpec(const QarIZebParm_var& parameter, QarBaseUnknown_var& object)
{
    // The parameter itself is the answer unless one of the branches below replaces it.
    object = parameter;
    if (!parameter) return QarZeb::True;
    if (const auto* wrapper = QarCast<QarZebContextParmWrapper>(parameter->GetImpl())) {
        object = wrapper->recup(0);
    } else if (QarZeb_IsVolatile(parameter) && !QarZeb_IsTechno(parameter)) {
        // The object in the value may be null, and the answer is False either way.
        object = QarZebExprServices::ObjectIn(parameter);
        return QarZeb::False;
    }
    // Judged by the parameter, not by the object handed out: False if the parameter is a feature
    // itself.
    return QarIZebFeature_var(parameter) ? QarZeb::False : QarZeb::True;
}

namespace
{
// The object itself, or the one that it stands for.
QarIZebParm_var ParameterOf(const QarBaseUnknown_var& object)
{
    if (const QarIZebParm_var parameter = object) return parameter;
    const QarIParmSelector_var selector = object;
    return selector ? selector->SelectedLiteral() : QarIZebParm_var();
}

bool IsEditable(const QarIZebParm_var& parameter)
{
    const auto access = parameter->UserAccess();
    return access == QarIZebParm::ParmNormal || access == QarIZebParm::ParmUser;
}

bool IsDimension(const QarIZebParm_var& parameter)
{
    const QarIZebType_var type = parameter->Type();
    return type->IsaKindOf(QarParmDictionary::LengthType) || type->IsaKindOf(QarParmDictionary::AngleType);
}

// The parameter "Value" below the relation.
bool IsValueOf(const QarIZebRelation_var& relation, const QarIZebParm_var& parameter)
{
    if (!relation || parameter->Role(NULL_var) != "Value") return false;
    const QarISpecObject_var father = QarZeb_GetFather(parameter);
    // The father is matched by name: for a relation named "Formula.1", the father's alias must be
    // "Formula.1".
    return father && QarAliasOf(father) == relation->Name();
}
} // namespace

int QarJuxServices::ParameterAvailableForEquiDim(const QarBaseUnknown_var& object)
{
    const QarIZebParm_var parameter = ParameterOf(object);
    return parameter && IsEditable(parameter) && IsDimension(parameter);
}

int QarJuxServices::ParameterWithGoodTypeAndNotValuated(const QarBaseUnknown_var& object, const QarIZebType_var& type,
                                                        const QarIZebRelation_var& relation)
{
    const QarIZebParm_var parameter = ParameterOf(object);
    // Parameters that already have a driver are refused, whatever their type.
    if (!parameter || !IsEditable(parameter) || QarZebDriverOf(*parameter)) return 0;
    // Without a type, lengths and angles fit, as with VoidType below. This returns before the
    // relation is looked at, so its own "Value" isn't excluded here.
    if (!type) return IsDimension(parameter);
    if (IsValueOf(relation, parameter)) return 0;
    return type == QarParmDictionary::VoidType ? IsDimension(parameter) : bool(parameter->Type()->IsaKindOf(type));
}

int QarJuxServices::IsaKindOf(const QarIZebParm_var& parameter, const QarIZebType_var& type)
{
    if (!parameter || !type) return 0;
    const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(parameter);
    // An instance that supports the type settles the question; one that doesn't may still pass by
    // the tests below.
    if (const QarIInstance_var instance = object)
        if (QarTake(instance->IsSupporting(QarIType_var(type)))) return 1;
    if (const QarIZebFeature_var feature = object) {
        const QarIZebType_var own = feature->GetType();
        if (own && own->IsaKindOf(type)) return 1;
        // The parameter may still be a pointer on such an object.
        if (!QarZebExprServices::IsPointer(type)) return 0;
    }
    // Reached if the value holds no feature, or if it does and the type is a pointer. Then the
    // declared type of the value decides.
    const QarIZebType_var declared = parameter->Type()->GetValueType();
    return declared && declared->IsaKindOf(type);
}
