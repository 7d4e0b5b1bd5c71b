#include "QarZebExprServices.h"

#include "QarIParmAsStored.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarIParmTolerance.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebDrivers.h"
#include "QarZebRaiseExc.h"
#include "QarZebValueServices.h"

// Ranges and tolerances. The kernel keeps them in mm and deg, the language counts in storage units.
namespace
{
// A value that lies outside a new bound moves onto it, unless a relation computes it.
void MoveInside(const QarIZebParm_var& parameter, QarZeb::Boolean inferior, double bound,
                const QarIZebRelation_var& relation)
{
    const QarIParmAsStored_var stored = parameter;
    if (!stored || QarZebDriverOf(*parameter)) return;
    const double value = stored->ValueStored();
    const bool isOutside = inferior ? bound > value : value > bound;
    if (!isOutside || QarZebValueServices::RelativeCompare(value, bound, 1e-8)) return;
    stored->ValuateStored(bound);
    if (!relation) return;
    constexpr const char* catalog = "QarZebDesignTable";
    const QarUnicodeString text =
        QarGetNlsString(catalog, "OutOfRange", {parameter->RelativeName(NULL_var), parameter->Show()});
    QarZebValueServices::AddDelayedMessage(NULL_var, relation->Name(), text, QarGetNlsString(catalog, "OutOfRangeHd"),
                                           "I", 0, "", 0, 0);
}
} // namespace

HRESULT QarZebExprServices::ReadOrValuateRange(QarZeb::Boolean inferior, QarZeb::Boolean read,
                                               const QarIZebParm_var& parameter, const QarIZebParm_var& value,
                                               const QarIZebRelation_var& relation)
{
    constexpr double noBound = -1e12;

    const QarIParmManipulator_var range =
        parameter && value ? parameter->CreateManipulator() : QarIParmManipulator_var();
    if (!range || !(read || value->IsSet())) return E_FAIL;
    double low, high;
    int hasLow, hasHigh;
    range->GetRange(low, hasLow, high, hasHigh);
    double& bound = inferior ? low : high;
    int& hasBound = inferior ? hasLow : hasHigh;
    if (read) {
        value->Valuate(hasBound ? QarZebValueServices::ModelToMKS(bound, parameter->Type()) : noBound);
        return S_OK;
    }
    bound = QarZebValueServices::MKSToModel(value->Value()->AsReal(), parameter->Type());
    hasBound = 1;
    range->SetRange(low, hasLow, high, hasHigh);
    MoveInside(parameter, inferior, bound, relation);
    return S_OK;
}

HRESULT QarZebExprServices::ReadOrValuateTolerance(QarZeb::Boolean minimum, QarZeb::Boolean read,
                                                   const QarIZebParm_var& parameter, const QarIZebParm_var& value,
                                                   const QarIZebRelation_var&)
{
    const QarIParmTolerance_var tolerance = parameter;
    if (!tolerance || !value || !(read || value->IsSet())) return E_FAIL;
    if (read) {
        const double stored = minimum ? tolerance->GetMinimumTolerance() : tolerance->GetMaximumTolerance();
        value->Valuate(QarZebValueServices::ModelToMKS(stored, parameter->Type()));
        return S_OK;
    }
    const double stored = QarZebValueServices::MKSToModel(value->Value()->AsReal(), parameter->Type());
    if (minimum)
        tolerance->SetMinimumTolerance(stored);
    else
        tolerance->SetMaximumTolerance(stored);
    return S_OK;
}

// Authorised values

namespace
{
template <class Values, class... Type>
void Exchange(QarZeb::Boolean read, const QarIParmManipulator_var& restrictions, QarIList_var& list,
              const Type&... type)
{
    Values values;
    if (read) {
        restrictions->GetAuthorizedValues(values);
        QarZebExprServices::FillQarIListWith(list, values, type...);
    } else {
        QarZebExprServices::FillListWithQarIList(values, list, type...);
        restrictions->SetAuthorizedValues(values);
    }
}
} // namespace

HRESULT QarZebExprServices::ReadOrValuateAuthorizedValues(QarZeb::Boolean read, const QarIZebParm_var& parameter,
                                                          const QarIZebParm_var& value)
{
    if (!read && !value->IsSet()) return E_FAIL;
    const QarIZebParm_var holder = read ? QarParmDictionary::GetVolatileFactory()->CreateList("") : value;
    QarIList_var list = holder->Value()->AsObject();
    if (!list) return E_FAIL;
    parameter->SetManipulator(NULL_var); // it may keep one that has older values
    const QarIParmManipulator_var restrictions = parameter->CreateManipulator();
    if (!restrictions) QarZebRaiseExc::RaiseAssertFailed();
    const QarIZebType_var type = parameter->Type();
    if (type == QarParmDictionary::StringType)
        Exchange<QarListValQarUnicodeString>(read, restrictions, list);
    else
        Exchange<QarRawColldouble>(read, restrictions, list, type);
    if (read) value->ValuateObject(list);
    return S_OK;
}
