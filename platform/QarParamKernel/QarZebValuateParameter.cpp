/*
 * Checks a value against a parameter's type, unit and limits before writing it, and empties
 * parameters in two ways. The check comes first in both modes, so a refused value changes nothing.
 */
#include "QarZebValuateParameter.h"

#include "QarIList.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarZebParmFunctions.h"
#include "QarZebParmLimits.h"

namespace
{
bool MeasuresSame(const QarIZebMagnitude_var& a, const QarIZebMagnitude_var& b)
{
    // Refuses only if both are magnitudes with different MKS units. Otherwise Become decides
    // below.
    return !a || !b || a->MKS()->IsEqual(b->MKS());
}

bool Takes(const QarIZebParm_var& parameter, const QarIZebInst_var& given)
{
    const QarIZebType_var type = parameter->Type();
    if (!MeasuresSame(given->Type(), type)) return false;
    // A copy, because Become converts in place and the given value must stay as it is. The limits
    // are checked after that, on the value in the parameter's own type.
    QarZebInst value = QarZebInst::Copy(*given);
    return value.Become(type, QarZebInst::KindOf(type)) && QarZebParmLimits::Of(parameter->Manipulator()).Allow(value);
}
} // namespace

QarZebVRC QarZebValuateParameter(const QarIZebParm_var& parameter, const QarIZebInst_var& value, int test)
{
    // No value unsets, which nothing forbids.
    const bool takes = parameter && (!value || Takes(parameter, value));
    if (takes && !test) parameter->Valuate(value);
    return QarZebVRC(!takes);
}

void QarZebTakeValueAway(const QarIZebParm_var& parameter)
{
    const bool isList = parameter->Type()->IsaKindOf(QarParmDictionary::ListType);
    if (isList && !QarZeb_IsVolatile(parameter))
        parameter->ValuateObject(NULL_var);
    else
        parameter->Unset();
}

void QarZebEndInFailure(const QarIZebParm_var& parameter)
{
    const QarIList_var list = parameter;
    if (list && list->GetSize()) list->RemoveAll(); // some items may have been computed
    parameter->Unset();
}
