#include "QarIParmSelector.h"
#include "QarIValue.h"
#include "QarIZebFeature.h"
#include "QarIZebType.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebParmFunctions.h"

int QarJuxServices::IsaDeletedFeature(const QarBaseUnknown_var& object)
{
    QarISpecObject_var feature = object;
    if (const QarIValue_var value = object; value && !feature) feature = value->AsObject();
    return feature && feature->GetStartUp() == QarZebContext::DeletedFeatureStartUp;
}

QarZeb::Boolean QarJuxServices::UnderlyingSpec(const QarIZebParm_var& parameter, QarBaseUnknown_var& object)
{
    object = parameter;
    if (!parameter) return QarZeb::True;
    if (const auto* wrapper = QarCast<QarZebContextParmWrapper>(parameter->GetImpl())) {
        object = wrapper->recup(0);
    } else if (QarZeb_IsVolatile(parameter) && !QarZeb_IsTechno(parameter)) {
        object = QarIValue_var(parameter)->AsObject();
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
