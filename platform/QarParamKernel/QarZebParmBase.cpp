/*
 * Sets, checks, reads and announces the value of a parameter. Numbers of a fitting kind go
 * straight from Valuate to KeepNumber; other values go through Take, which converts them to the
 * parameter's type, asks the limits and ends in Keep, Unset or Refuse. TellOfValue and
 * StoreAndTell then let a stored parameter save the value before listeners are called.
 * PlaceForNumber can lend out the address of the number, so code that replaces the value object or
 * adds limits has to announce it through QarZebValuePlaces::Change.
 */
#include "QarZebParmBase.h"

#include "QarDuvErrorManager.h"
#include "QarEventTable.h"
#include "QarGlobalFunctions2.h"
#include "QarIParmPublisher.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarJUXDuvValueError.h"
#include "QarOneChange.h"
#include "QarParmDictionary.h"
#include "QarParmNotification.h"
#include "QarZebDrivers.h"
#include "QarZebMKSUnit.h"
#include "QarZebParmManipulator.h"
#include "QarZebParmServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>

using Kind = QarZebInst::Kind;

// Setting a value

// NULL is no value, so that an unset object equals it.
QarZeb::Boolean QarZebParmBase::IsSet() const { return value_ && !value_->IsNull(); }

void QarZebParmBase::Unset()
{
    // Unsetting what is already unset counts as no change, so it is told only while evaluation is
    // forced.
    const bool changed = !!value_;
    if (changed && !MayTakeOther()) return;
    Hold(NULL_var);
    TellOfValue(changed);
}

void QarZebParmBase::Valuate(const QarZeb::Boolean& value)
{
    if (kind_ == Kind::Boolean)
        KeepNumber(value);
    else
        Take(QarZebInst(value));
}

void QarZebParmBase::Valuate(const int& value)
{
    // A number outside the limits isn't refused here but falls through to Take. With limits of 0
    // to 10, a 12 fails Allows, is converted by Take, fails the limits again and ends in Refuse.
    if ((kind_ == Kind::Real || kind_ == Kind::Integer) && Allows(value))
        KeepNumber(value);
    else
        Take(QarZebInst(value));
}

void QarZebParmBase::Valuate(const double& value)
{
    // Without limits a real number needs no check at all. The rest lies in TakeReal, which isn't
    // inlined, to keep this frequent path short.
    if (kind_ == Kind::Real && !limits_) [[likely]]
        KeepNumber(value);
    else
        TakeReal(value);
}

void QarZebParmBase::TakeReal(double value)
{
    if (kind_ == Kind::Real && Allows(value))
        KeepNumber(value);
    else
        Take(QarZebInst(value));
}

void QarZebParmBase::Valuate(const QarUnicodeString& value) { Take(QarZebInst(value)); }

void QarZebParmBase::Valuate(const QarIZebInst_var& value)
{
    if (!value) return Unset();
    const QarZebInst* own = QarZebInst::Own(value);
    // Only the number is taken over, so the parameter doesn't come to share the caller's object.
    if (own && own->Fits(kind_) && Allows(own->AsReal()))
        KeepNumber(own->AsReal());
    else
        Take(own ? *own : QarZebInst::Copy(*value));
}

void QarZebParmBase::ValuateObject(const QarBaseUnknown_var& object) { Take(QarZebInst(object)); }

void QarZebParmBase::ValuateStored(double value)
{
    // Inverse of ValueStored: the number comes in the magnitude's unit and is kept in MKS. If that
    // unit is the millimetre, 25 is kept as 0.025.
    const QarIZebMagnitude_var magnitude = type_;
    Valuate(magnitude ? magnitude->Unit()->ConvertToMKS(value) : value);
}

// The value comes as a copy because Become converts it in place. Conversion precedes the limits,
// so that they judge the value as it would be kept. A null value unsets the parameter, except for
// the object kind, which keeps it and still reports not being set.
void QarZebParmBase::Take(QarZebInst value)
{
    if (kind_ != Kind::Object && value.AsObject()) QarZebRaiseExc::RaiseInvalidType();
    if (!value.Become(type_, kind_) || (limits_ && !limits_->Allow(value))) return Refuse(value);
    if (kind_ != Kind::Object && value.IsNull()) return Unset();
    Keep(value);
}

void QarZebParmBase::Hold(const QarVar<QarZebInst>& value)
{
    // Somebody may know the address of the old object, so this comes before it is let go. Without
    // a former value no address can have been given out.
    if (value_) QarZebValuePlaces::Change();
    value_ = value;
}

// The former value stays. The count rises before the error is thrown, so a caller can compare
// Refusals() before and after.
void QarZebParmBase::Refuse(const QarZebInst& value)
{
    ++refusals_;
    QarJUXDuvValueError error(this, value.Show());
    QarDuvErrorManager::Instance()->ErrorThrow(&error);
}

// Numbers may always change; a text can be run.
bool QarZebParmBase::MayTakeOther() const { return !isStored_ || kind_ != Kind::Text || QarZebMayTakeText(*this); }

void QarZebParmBase::Keep(const QarZebInst& value)
{
    const bool changed = !value_ || !value_->IsSame(value);
    if (changed && !MayTakeOther()) return;
    // Overwriting in place keeps the object and its address. Otherwise a new object takes its
    // place, and whoever shares the old one keeps the old value.
    if (value_ && value_->MayBecome(value))
        *value_ = value;
    else if (changed)
        Hold(QarMake<QarZebInst>(value));
    TellOfValue(changed);
}

// Callers have checked kind and limits already. An unset or shared value can't be written in place
// and goes through Keep.
void QarZebParmBase::KeepNumber(double number)
{
    if (!value_ || value_->IsShared()) return Keep(QarZebInst(type_, kind_, number));
    const double former = value_->Number();
    value_->SetNumber(number);
    // NaN differs from itself, so going from NaN to NaN would look like a change without the
    // second test; from 5 to NaN remains one. If the parameter is neither stored nor listened to,
    // nobody needs telling.
    if (isStored_ || WasListenedTo()) TellOfValue(former != number && !(std::isnan(former) && std::isnan(number)));
}

// Events

void QarZebParmBase::TellOfValue(bool changed)
{
    // Forced evaluation sends the event even for an equal value, but marks it as not effective and
    // stores nothing.
    if (changed || QarZebParmServices::IsEvaluationForced()) StoreAndTell(changed && isStored_, changed);
}

void QarZebParmBase::SendChangeValueNotification(QarZeb::Boolean effective) { StoreAndTell(false, effective); }

void QarZebParmBase::StoreAndTell(bool isStored, bool effective)
{
    // Silence holds back events only; a stored parameter still learns of its value.
    if (!WasListenedTo() || silent_) {
        if (isStored) ValueChanged();
        return;
    }
    // A relation that fails neither raises at whoever set the value nor keeps the others from being called.
    const QarErrorScope scope(QarErrorScope::HandOn);
    const QarOneChange untilAllAreTold;
    // Storing comes first, so that listeners find the new value already saved.
    if (isStored) ValueChanged();
    Send(changeValue, QarZeb::Boolean(effective));
}

void QarZebParmBase::Send(const QarEventId& event, QarZeb::Boolean effective)
{
    if (!silent_) QarEventTable::Tell<QarParmNotification>(this, event, this, effective);
}

int QarZebParmBase::AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                    const char* tag, void* data)
{
    return QarEventTable::AddTagged(this, publisher, event, method, tag, data);
}

int QarZebParmBase::RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                          void* data)
{
    QarEventTable::RemoveTagged(this, publisher, event, tag, data);
    return 0;
}

int QarZebParmBase::RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag)
{
    QarEventTable::RemoveTagged(this, publisher, nullptr, tag, nullptr);
    return 0;
}

// Reading the value

QarZebInst* QarZebParmBase::PlaceForNumber()
{
    // Whoever writes through this pointer passes by limits, storing and events, so it is given
    // only while none of them is needed and nobody else holds the value.
    const bool isFree =
        !limits_ && !isStored_ && !WasListenedTo() && value_ && value_->IsNumber() && !value_->IsShared();
    if (!isFree || value_->GetKind() != kind_) return nullptr;
    // Makes the destructor announce that the address is no longer valid.
    isPlaceKnown_ = true;
    return value_;
}

QarUnicodeString QarZebParmBase::Show() const
{
    const QarIZebInst_var value = Value();
    if (!value) return {};
    const bool hasOwnUnit = unit_ && kind_ == Kind::Real && !QarIZebMagnitude_var(type_);
    // "Nothing" stands for no unit, whether the parameter has none of its own or one of that name.
    const QarUnicodeString unit = hasOwnUnit ? unit_->Name() : "Nothing";
    if (unit == "Nothing") return value->Show();
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(unit);
    // A unit that names no known magnitude is appended to the value's text without a blank.
    return magnitude ? magnitude->Unit()->Show(value->AsReal(), 0) : value->Show() + unit;
}

// Tells an unset parameter from one with an empty text, as Show returns an empty string for both.
QarUnicodeString QarZebParmBase::Content() const { return Value() ? Show() : "<unset>"; }

QarUnicodeString QarZebParmBase::ShowReal(const QarIZebUnit_var& unit) const
{
    const QarIZebInst_var value = Value();
    return value && unit ? unit->Show(value->AsReal(), 0) : Show();
}

double QarZebParmBase::ValueStored() const
{
    const QarIZebMagnitude_var magnitude = type_;
    return magnitude ? magnitude->Unit()->ConvertFromMKS(AsReal()) : AsReal();
}

namespace
{
// Booleans are left out: the checked AsInteger and AsReal fail on them, while the unchecked ones
// read without looking at the kind.
constexpr std::initializer_list<Kind> numbers = {Kind::Integer, Kind::Real, Kind::Enumeration};
constexpr std::initializer_list<Kind> plainValues = {Kind::Boolean, Kind::Integer, Kind::Real, Kind::Enumeration,
                                                     Kind::Text};

// The kind of the value itself decides. On failure the result is left untouched.
template <class Result>
HRESULT Read(const QarIZebInst_var& value, std::initializer_list<Kind> kinds, Result (QarIZebInst::*reading)() const,
             Result& result)
{
    if (!value || std::ranges::find(kinds, QarZebInst::KindOf(value->Type())) == kinds.end()) return E_FAIL;
    result = ((*value).*reading)();
    return S_OK;
}

// An unset parameter reads as the default of the result type, such as 0 or an empty text, so
// callers who must know the difference need the HRESULT form.
template <class Result>
Result Read(const QarIZebInst_var& value, Result (QarIZebInst::*reading)() const)
{
    return value ? ((*value).*reading)() : Result();
}
} // namespace

HRESULT QarZebParmBase::AsInteger(int& value) const { return Read(Value(), numbers, &QarIZebInst::AsInteger, value); }
int QarZebParmBase::AsInteger() const { return Read(Value(), &QarIZebInst::AsInteger); }
HRESULT QarZebParmBase::AsReal(double& value) const { return Read(Value(), numbers, &QarIZebInst::AsReal, value); }
double QarZebParmBase::AsReal() const { return Read(Value(), &QarIZebInst::AsReal); }
HRESULT QarZebParmBase::AsString(QarUnicodeString& value) const
{
    return Read(Value(), plainValues, &QarIZebInst::AsString, value);
}
QarUnicodeString QarZebParmBase::AsString() const { return Read(Value(), &QarIZebInst::AsString); }
HRESULT QarZebParmBase::AsBoolean(QarZeb::Boolean& value) const
{
    return Read(Value(), {Kind::Boolean}, &QarIZebInst::AsBoolean, value);
}
QarZeb::Boolean QarZebParmBase::AsBoolean() const { return Read(Value(), &QarIZebInst::AsBoolean); }
HRESULT QarZebParmBase::AsObject(QarBaseUnknown_var& value) const
{
    return Read(Value(), {Kind::Object}, &QarIZebInst::AsObject, value);
}
QarBaseUnknown_var QarZebParmBase::AsObject() const { return Read(Value(), &QarIZebInst::AsObject); }

QarZeb::Boolean QarZebParmBase::Compare(const QarIValue_var& other) const
{
    // Anything that isn't a parameter compares as false.
    const QarIZebParm_var parameter = other;
    return parameter && QarZebValueServices::RelativeCompare(Value(), parameter->Value()) != 0;
}

// Units

QarIZebMKSUnit_var QarZebParmBase::GetMKS() const { return unit_ ? unit_ : type_->MKS(); }

QarZeb::Boolean QarZebParmBase::SetMKS(const QarIZebMKSUnit_var& unit)
{
    unit_ = QarZebMKSUnit::Shared(unit);
    return QarZeb::True;
}

// Names, access and limits

QarUnicodeString QarZebParmBase::Role(const QarIParmPublisher_var&) const
{
    const QarUnicodeString role = InternalRole();
    return role.GetLengthInChar() ? role : Type()->Name();
}

void QarZebParmBase::TellOfName()
{
    // Names are marked for recomputing before the event goes out, as listeners may ask for them at
    // once.
    if (const QarIJuxNamingManager_var manager = QarGlobalFunctions2::GetNamingManager())
        manager->MarkToRecompute(this);
    Send(GetRenameNotification());
}

QarZeb::Boolean QarZebParmBase::IsReadOnly() const
{
    const UserAccessMode access = UserAccess();
    if (IsConst() || access == ParmInvisible || access == ParmRead) return QarZeb::True;
    // A parameter with normal access is still read-only while it has a sole writer, so
    // SetReadOnly(False) alone may not make it writable.
    return QarZebSoleWriterOf(*this) != NULL_var;
}

QarZebParmLimits& QarZebParmBase::MakeLimits()
{
    if (!limits_) {
        limits_ = std::make_unique<QarZebParmLimits>();
        QarZebValuePlaces::Change(); // the value may be restricted from now on
    }
    return *limits_;
}

// The limits are created even if they restrict nothing yet, which also ends the lending of the
// number's address. Manipulators are made anew, while the limits stay with the parameter.
QarIParmManipulator_var QarZebParmBase::CreateManipulator()
{
    MakeLimits();
    return QarMake<QarZebParmManipulator>(this);
}

// Null unless something is really restricted, even if limits exist.
QarIParmManipulator_var QarZebParmBase::Manipulator() const
{
    return limits_ && limits_->Restrict() ? QarMake<QarZebParmManipulator>(this) : NULL_var;
}
