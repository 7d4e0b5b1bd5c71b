#include "QarIParmSelector.h"
#include "QarIZebFeature.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebParmFunctions.h"

int QarJuxServices::IsaDeletedFeature(const QarBaseUnknown_var& object)
{
    QarISpecObject_var feature = object;
    if (!feature) feature = QarZebExprServices::ObjectIn(object);
    return feature && feature->GetStartUp() == QarZebContext::DeletedFeatureStartUp;
}

QarZeb::Boolean QarJuxServices::UnderlyingSpec(const QarIZebParm_var& parameter, QarBaseUnknown_var& object)
{
    object = parameter;
    if (!parameter) return QarZeb::True;
    if (const auto* wrapper = QarCast<QarZebContextParmWrapper>(parameter->GetImpl())) {
        object = wrapper->recup(0);
    } else if (QarZeb_IsVolatile(parameter) && !QarZeb_IsTechno(parameter)) {
        object = QarZebExprServices::ObjectIn(parameter);
        return QarZeb::False;
    }
    return QarIZebFeature_var(parameter) ? QarZeb::False : QarZeb::True;
}

int QarJuxServices::ParameterAvailableForEquiDim(const QarBaseUnknown_var& object)
{
    const QarIParmSelector_var selector = object;
    QarIZebParm_var parameter = object;
    if (!parameter && selector) parameter = selector->SelectedLiteral();
    if (!parameter) return 0;
    const auto access = parameter->UserAccess();
    if (access != QarIZebParm::ParmNormal && access != QarIZebParm::ParmUser) return 0;
    const QarIZebType_var type = parameter->Type();
    return type->IsaKindOf(QarParmDictionary::LengthType) || type->IsaKindOf(QarParmDictionary::AngleType);
}

int QarJuxServices::IsaKindOf(const QarIZebParm_var& parameter, const QarIZebType_var& type)
{
    if (!parameter || !type) return 0;
    const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(parameter);
    if (const QarIInstance_var instance = object)
        if (QarTake(instance->IsSupporting(QarIType_var(type)))) return 1;
    if (const QarIZebFeature_var feature = object) {
        const QarIZebType_var own = feature->GetType();
        if (own && own->IsaKindOf(type)) return 1;
        // The parameter may still be a pointer on such an object.
        if (!QarZebExprServices::IsPointer(type)) return 0;
    }
    const QarIZebType_var declared = parameter->Type()->GetValueType();
    return declared && declared->IsaKindOf(type);
}
