/*
 * Reads and writes the ranges, tolerances and authorised values of parameters for the language.
 * The entry points work alike: they fill `value` when reading, otherwise they apply it to the
 * parameter, and E_FAIL tells that this was not possible. A new bound goes through NewRange, which
 * moves the parameter's value if needed, sets the range and then reports. Authorised values are
 * first split by SortedItems into possible and impossible ones, and Exchange carries them to or
 * from the kernel.
 */
#include "QarZebExprServices.h"

#include "QarDuvErrorManager.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIParmManipulator.h"
#include "QarIParmPublisher.h"
#include "QarIParmTolerance.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarJUXDuvValueError.h"
#include "QarOneChange.h"
#include "QarParmDictionary.h"
#include "QarPossibleValues.h"
#include "QarZebDrivers.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebOperatorUnits.h"
#include "QarZebParmLimits.h"
#include "QarZebRaiseExc.h"
#include "QarZebRangeMessage.h"
#include "QarZebValueServices.h"

#include <cmath>

// Ranges and tolerances. The kernel keeps them in mm and deg, the language counts in storage units.

namespace
{
bool MayWrite(const QarIZebParm_var& parameter, const QarIZebParm_var& limit)
{
    // An unset limit has no number to write.
    return limit->IsSet() && QarZebMayTake(parameter, limit);
}

// The range of a parameter while a text sets a bound. The text may set others, which can cross meanwhile: the value
// moves as if all had been set at once, and one message tells what has become of it.
class NewRange
{
  public:
    // Has to be built before the range changes, since it reads from the manipulator whether the
    // old range was empty. It keeps references, so the arguments must outlive it.
    NewRange(const QarIZebParm_var& parameter, const QarIParmManipulator_var& range, const QarZebParmLimits& limits)
        : parameter_(parameter),
          range_(range),
          limits_(limits),
          wasEmpty_(QarZebParmLimits::Of(range).IsEmpty(parameter->Type())),
          isEmpty_(limits.IsEmpty(parameter->Type()))
    {
    }

    void Set();
    // Comes after Set, which finds out whether the value moves.
    void Tell(const QarIZebRelation_var& relation) const;

  private:
    double ValueFor(double former, double present) const;
    void MoveValue();

    const QarIZebParm_var& parameter_;
    const QarIParmManipulator_var& range_;
    const QarZebParmLimits& limits_;
    const bool wasEmpty_, isEmpty_;
    bool hasMoved_ = false, wasMoved_ = false; // now, and by another bound before
};

// Between bounds that cross it stays what it was.
double NewRange::ValueFor(double former, double present) const
{
    const QarIZebType_var type = parameter_->Type();
    // A value is left alone only if no earlier bound has moved it. Otherwise the search starts
    // again from the former value, which may fit by now.
    const bool isInside = former == present && limits_.HaveInRange(type, present);
    return isInside ? present : limits_.Nearest(type, former).value_or(former);
}

void NewRange::MoveValue()
{
    const auto* text = static_cast<const QarZebEvalContextSimple*>(QarErrorScope::Evaluation());
    // The former value is the one before the first bound that this text has set. Outside an
    // evaluation it is the present one.
    const double present = parameter_->Value()->AsReal(),
                 former = text ? text->ValueBeforeBounds(parameter_, present) : present,
                 next = ValueFor(former, present);
    wasMoved_ = present != former;
    // Compared with the former value, not the present one: if 5 became 8 through one bound and the
    // next lets it return to 5, wasMoved_ is true and hasMoved_ false, and Tell takes the message
    // back.
    hasMoved_ = next != former;
    if (next == present) return;
    range_->SetRange(0, 0, 0, 0); // neither the old nor the new one may have it
    parameter_->Valuate(next);
    // Notes the former value, not the present one, so that the next bound also starts from there.
    if (text) text->NoteMovedValue(parameter_, former, next);
}

void NewRange::Set()
{
    // Lives until the end of Set and so spans both the value and the range.
    const QarOneChange valueAndRange;
    // A value that something else drives is not moved, and an unset one does not exist; both still
    // get the range. The move must come first, because it clears the range on its way.
    if (parameter_->IsSet() && !QarZebDriverOf(*parameter_)) MoveValue();
    range_->SetRange(limits_.low, limits_.hasLow, limits_.high, limits_.hasHigh);
}

// When all is fine again, it takes back what another bound has told.
void NewRange::Tell(const QarIZebRelation_var& relation) const
{
    // There is something to tell if the range or the value is wrong now or was before this bound.
    // Without a relation there is no name to tell it under.
    const bool isFine = !isEmpty_ && !hasMoved_, wasFine = !wasEmpty_ && !wasMoved_;
    if (!relation || (isFine && wasFine)) return;
    const QarZebRangeMessage message(parameter_);
    QarZebValueServices::AddDelayedMessage(NULL_var, relation->Name(), message.text, message.title, message.kind, 1,
                                           "Range", parameter_, isFine);
}
} // namespace

HRESULT QarZebExprServices::ReadOrValuateRange(QarZeb::Boolean inferior, QarZeb::Boolean read,
                                               const QarIZebParm_var& parameter, const QarIZebParm_var& value,
                                               const QarIZebRelation_var& relation)
{
    constexpr double noBound = -1e12; // for both, also when it is written

    // A null parameter or value ends as a null manipulator, so the test below covers these cases
    // too, before MayWrite uses either.
    const QarIParmManipulator_var range =
        parameter && value ? parameter->CreateManipulator() : QarIParmManipulator_var();
    if (!range || !(read || MayWrite(parameter, value))) return E_FAIL;
    // Starts from the present limits, so that the bound which is not being set keeps its value.
    // The references below pick the other one.
    QarZebParmLimits limits = QarZebParmLimits::Of(range);
    double& bound = inferior ? limits.low : limits.high;
    int& hasBound = inferior ? limits.hasLow : limits.hasHigh;
    if (read) {
        value->Valuate(hasBound ? QarZebValueServices::ModelToMKS(bound, parameter->Type()) : noBound);
        return S_OK;
    }
    const double given = value->Value()->AsReal();
    // Reading gives the same number for a missing bound, so a bound that was read can be written
    // back unchanged.
    hasBound = !QarZebValueServices::AreEqual(given, noBound);
    bound = hasBound ? QarZebValueServices::MKSToModel(given, parameter->Type()) : 0;
    // The limits must be complete here, as the constructor already checks whether they leave
    // anything.
    NewRange written(parameter, range, limits);
    written.Set();
    written.Tell(relation);
    return S_OK;
}

HRESULT QarZebExprServices::ReadOrValuateTolerance(QarZeb::Boolean minimum, QarZeb::Boolean read,
                                                   const QarIZebParm_var& parameter, const QarIZebParm_var& value,
                                                   const QarIZebRelation_var&)
{
    // Null if the parameter has no tolerance, which leads to E_FAIL.
    const QarIParmTolerance_var tolerance = parameter;
    if (!tolerance || !value || !(read || MayWrite(parameter, value))) return E_FAIL;
    if (read) {
        const double stored = minimum ? tolerance->GetMinimumTolerance() : tolerance->GetMaximumTolerance();
        value->Valuate(QarZebValueServices::ModelToMKS(stored, parameter->Type()));
        return S_OK;
    }
    // A length tolerance of 0.0005 in the language is stored as 0.5, as the kernel counts in mm;
    // reading goes the other way.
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
bool IsPossible(const QarIZebParm_var& parameter, const QarIZebParm_var& item)
{
    if (!item || !item->IsSet() || !QarZebMayTake(parameter, item)) return false;
    const double number = item->Value()->AsReal();
    // An integer parameter can take 3.0, but not 2.5.
    return !parameter->Type()->IsaInteger() || QarZebValueServices::AreEqual(number, std::round(number));
}

QarUnicodeString Shown(const QarBaseUnknown_var& item)
{
    const QarIZebParm_var parameter = item;
    if (!parameter) return QarAliasOf(item);
    // The quotes set strings apart from numbers in the message.
    return parameter->Type()->IsaString() ? "\"" + parameter->Content() + "\"" : parameter->Content();
}

// The items that the parameter can take, and the texts of the others.
struct SortedItems {
    SortedItems(const QarIZebParm_var& parameter, const QarIList& list)
    {
        // The list counts from 1.
        for (int i = 1; i <= list.GetSize(); ++i) {
            const QarBaseUnknown_var item = QarTake(list.GetItem(i));
            if (IsPossible(parameter, item))
                possible->SetItem(0, item);
            else
                impossible.Append(Shown(item));
        }
    }

    // Initialized before the body of the constructor runs, which fills it.
    QarIList_var possible = QarParmDictionary::GetVolatileFactory()->CreateList("");
    QarListValQarUnicodeString impossible;
};

// Reading goes from the kernel through `values` into the list, writing the other way. The type is
// passed along for numbers and left out for strings.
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

void Exchange(QarZeb::Boolean read, const QarIZebParm_var& parameter, QarIList_var& list)
{
    parameter->SetManipulator(NULL_var); // it may keep one that has older values
    const QarIParmManipulator_var restrictions = parameter->CreateManipulator();
    if (!restrictions) QarZebRaiseExc::RaiseAssertFailed();
    // Whatever is not a string is exchanged as real numbers, integers included.
    const QarIZebType_var type = parameter->Type();
    if (type == QarParmDictionary::StringType)
        Exchange<QarListValQarUnicodeString>(read, restrictions, list);
    else
        Exchange<QarRawColldouble>(read, restrictions, list, type);
}
} // namespace

HRESULT QarZebExprServices::ReadOrValuateAuthorizedValues(QarZeb::Boolean read, const QarIZebParm_var& parameter,
                                                          const QarIZebParm_var& value)
{
    if (read) {
        QarIList_var list = QarParmDictionary::GetVolatileFactory()->CreateList("");
        Exchange(read, parameter, list);
        value->ValuateObject(list);
        return S_OK;
    }
    const QarIList_var list = ObjectIn(value);
    // A value that holds no list changes nothing.
    if (!list) return E_FAIL;
    SortedItems items(parameter, *list);
    const QarListValQarUnicodeString& impossible = items.impossible;
    // An empty list is written as it is, while a list of nothing but impossible items leaves the
    // former values in place and fails.
    const bool isAnyLeft = items.possible->GetSize() || !list->GetSize();
    if (isAnyLeft) Exchange(read, parameter, items.possible);
    // Of three items with one impossible, the other two have been set by now; the error names the
    // third, and the result is still S_OK.
    if (impossible.Size()) {
        const QarUnicodeString named = QarNameValues(impossible.Size(), [&](int i) { return impossible[i]; });
        QarJUXDuvValueError error(parameter, named);
        QarDuvErrorManager::Instance()->ErrorThrow(&error);
    }
    return isAnyLeft ? S_OK : E_FAIL;
}
