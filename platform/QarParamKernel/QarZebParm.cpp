#include "QarZebParm.h"

#include "QarDuvErrorManager.h"
#include "QarEventTable.h"
#include "QarGlobalFunctions2.h"
#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarISpecObject.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarJUXDuvValueError.h"
#include "QarParmDictionary.h"
#include "QarParmNotification.h"
#include "QarSysWeakRef.h"
#include "QarZebContext.h"
#include "QarZebMKSUnit.h"
#include "QarZebParmManipulator.h"
#include "QarZebParmServices.h"
#include "QarZebRaiseExc.h"
#include "QarZebValuePlaces.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>

using Kind = QarZebInst::Kind;

struct QarZebParm::Details {
    QarUnicodeString givenName, family;
    int visibility = 0;
    double minimumTolerance = 0, maximumTolerance = 0;
    int hasTolerance = 0;
    QarZebParmLimits limits;
    QarBaseUnknown_WR relation; // weak, since it holds its parameters
};

QarZebParm::QarZebParm(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean,
                       const QarIZebInst_var& value, QarZeb::Boolean)
    : type_(type ? type : QarZebContext::UndefinedType), role_(name), kind_(QarZebInst::KindOf(type_))
{
    startsWithoutUnit_ = !value && type_ == QarParmDictionary::RealType;
    if (value) QarZebParm::Valuate(value);
}

QarZebParm::QarZebParm(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean)
    : type_(value ? value->Type() : QarIZebType_var()), role_(name)
{
    if (!type_) type_ = QarZebContext::UndefinedType;
    // The value is shared until somebody writes.
    QarZebInst* own = QarZebInst::Own(value);
    kind_ = own ? own->GetKind() : QarZebInst::KindOf(type_);
    if (own)
        value_ = own;
    else
        QarZebParm::Valuate(value);
}

QarZebParm::QarZebParm(const QarZebParm& other) : QarZebParm(NULL_var, other.role_, QarZeb::False) { *this = other; }

QarZebParm& QarZebParm::operator=(const QarZebParm& other)
{
    Hold(other.value_);
    type_ = other.type_;
    role_ = other.role_;
    unit_ = other.unit_;
    kind_ = other.kind_;
    access_ = other.access_;
    constant_ = other.constant_;
    hidden_ = other.hidden_;
    startsWithoutUnit_ = other.startsWithoutUnit_;
    if (!other.details_ && !details_) return *this;
    const QarBaseUnknown_WR relation = MakeDetails().relation;
    *details_ = other.details_ ? *other.details_ : Details();
    details_->relation = relation;
    return *this;
}

QarZebParm::~QarZebParm() = default;

QarZebParm::Details& QarZebParm::MakeDetails()
{
    if (!details_) {
        details_ = std::make_unique<Details>();
        QarZebValuePlaces::Change(); // the value may be restricted from now on
    }
    return *details_;
}

// Setting a value

// NULL is no value, so that an unset object equals it.
QarZeb::Boolean QarZebParm::IsSet() const { return value_ && !value_->IsNull(); }

void QarZebParm::Unset()
{
    const bool changed = !!value_;
    Hold(NULL_var);
    TellOfValue(changed);
}

void QarZebParm::Valuate(const QarZeb::Boolean& value)
{
    if (kind_ == Kind::Boolean)
        KeepNumber(value);
    else
        Take(QarZebInst(value));
}

void QarZebParm::Valuate(const int& value)
{
    if ((kind_ == Kind::Real || kind_ == Kind::Integer) && Allows(value))
        KeepNumber(value);
    else
        Take(QarZebInst(value));
}

void QarZebParm::Valuate(const double& value)
{
    if (kind_ == Kind::Real && Allows(value))
        KeepNumber(value);
    else
        Take(QarZebInst(value));
}

void QarZebParm::Valuate(const QarUnicodeString& value) { Take(QarZebInst(value)); }

void QarZebParm::Valuate(const QarIZebInst_var& value)
{
    if (!value) return Unset();
    const QarZebInst* own = QarZebInst::Own(value);
    if (own && own->Fits(kind_) && Allows(own->AsReal()))
        KeepNumber(own->AsReal());
    else
        Take(own ? *own : QarZebInst::Copy(*value));
}

void QarZebParm::ValuateObject(const QarBaseUnknown_var& object) { Take(QarZebInst(object)); }

void QarZebParm::ValuateStored(double value)
{
    const QarIZebMagnitude_var magnitude = type_;
    Valuate(magnitude ? magnitude->Unit()->ConvertToMKS(value) : value);
}

bool QarZebParm::Allows(double number) const { return !details_ || details_->limits.Allow(type_, number); }

void QarZebParm::Take(QarZebInst value)
{
    if (kind_ != Kind::Object && value.AsObject()) {
        QarZebRaiseExc::Locate();
        QarZebRaiseExc::RaiseInvalidType();
    }
    if (!value.Become(type_, kind_) || (details_ && !details_->limits.Allow(value))) return Refuse(value);
    if (kind_ != Kind::Object && value.IsNull()) return Unset();
    Keep(value);
}

void QarZebParm::Hold(const QarVar<QarZebInst>& value)
{
    if (value_) QarZebValuePlaces::Change();
    value_ = value;
}

void QarZebParm::Refuse(const QarZebInst& value)
{
    QarJUXDuvValueError error(this, value.Show());
    QarDuvErrorManager::Instance()->ErrorThrow(&error);
}

void QarZebParm::Keep(const QarZebInst& value)
{
    const bool changed = !value_ || !value_->IsSame(value);
    if (value_ && !value_->IsShared())
        *value_ = value;
    else if (changed)
        Hold(QarMake<QarZebInst>(value));
    TellOfValue(changed);
}

void QarZebParm::KeepNumber(double number)
{
    if (!value_ || value_->IsShared()) return Keep(QarZebInst(type_, kind_, number));
    const double former = value_->Number();
    value_->SetNumber(number);
    if (WasListenedTo()) TellOfValue(former != number && !(std::isnan(former) && std::isnan(number)));
}

// Events

void QarZebParm::TellOfValue(bool changed)
{
    if (WasListenedTo() && (changed || QarZebParmServices::IsEvaluationForced())) SendChangeValueNotification(changed);
}

void QarZebParm::SendChangeValueNotification(QarZeb::Boolean effective)
{
    // A listener that fails neither raises at whoever set the value nor keeps the others from being called.
    const QarErrorScope scope(QarErrorScope::HandOn);
    Send(GetChangeValueNotification(), effective);
}

void QarZebParm::Send(const char* event, QarZeb::Boolean effective)
{
    if (!WasListenedTo() || silent_) return;
    QarParmNotification notification(this, effective);
    QarEventTable::Dispatch(this, event, &notification);
}

void QarZebParm::ChangeComponentState(int from, int to)
{
    constexpr int outOfMemory = 2;
    if (to == outOfMemory) Send(GetDeleteNotification());
    QarBaseUnknown::ChangeComponentState(from, to);
}

int QarZebParm::AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                const char* tag, void* data)
{
    return QarEventTable::AddTagged(this, publisher, event, method, tag, data);
}

int QarZebParm::RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                      void* data)
{
    QarEventTable::RemoveTagged(this, publisher, event, tag, data);
    return 0;
}

int QarZebParm::RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag)
{
    QarEventTable::RemoveTagged(this, publisher, nullptr, tag, nullptr);
    return 0;
}

// Reading the value

QarZebInst* QarZebParm::PlaceForNumber()
{
    const bool isFree = !details_ && !WasListenedTo() && value_ && value_->IsNumber() && !value_->IsShared();
    if (!isFree || value_->GetKind() != kind_) return nullptr;
    return value_;
}

QarUnicodeString QarZebParm::Show() const
{
    const QarIZebInst_var value = Value();
    if (!value) return {};
    const bool hasOwnUnit = unit_ && kind_ == Kind::Real && !QarIZebMagnitude_var(type_);
    const QarUnicodeString unit = hasOwnUnit ? unit_->Name() : "Nothing";
    if (unit == "Nothing") return value->Show();
    const QarIZebMagnitude_var magnitude = QarParmDictionary::FindMagnitude(unit);
    return magnitude ? magnitude->Unit()->Show(value->AsReal(), 0) : value->Show() + unit;
}

QarUnicodeString QarZebParm::Content() const { return Value() ? Show() : "<unset>"; }

QarUnicodeString QarZebParm::ShowReal(const QarIZebUnit_var& unit) const
{
    const QarIZebInst_var value = Value();
    return value && unit ? unit->Show(value->AsReal(), 0) : Show();
}

double QarZebParm::ValueStored() const
{
    const QarIZebMagnitude_var magnitude = type_;
    return magnitude ? magnitude->Unit()->ConvertFromMKS(AsReal()) : AsReal();
}

namespace
{
constexpr std::initializer_list<Kind> numbers = {Kind::Integer, Kind::Real, Kind::Enumeration};
constexpr std::initializer_list<Kind> plainValues = {Kind::Boolean, Kind::Integer, Kind::Real, Kind::Enumeration,
                                                     Kind::Text};

template <class Result>
HRESULT Read(const QarIZebInst_var& value, std::initializer_list<Kind> kinds, Result (QarIZebInst::*reading)() const,
             Result& result)
{
    if (!value || std::ranges::find(kinds, QarZebInst::KindOf(value->Type())) == kinds.end()) return E_FAIL;
    result = ((*value).*reading)();
    return S_OK;
}

template <class Result>
Result Read(const QarIZebInst_var& value, Result (QarIZebInst::*reading)() const)
{
    return value ? ((*value).*reading)() : Result();
}
} // namespace

HRESULT QarZebParm::AsInteger(int& value) const { return Read(Value(), numbers, &QarIZebInst::AsInteger, value); }
int QarZebParm::AsInteger() const { return Read(Value(), &QarIZebInst::AsInteger); }
HRESULT QarZebParm::AsReal(double& value) const { return Read(Value(), numbers, &QarIZebInst::AsReal, value); }
double QarZebParm::AsReal() const { return Read(Value(), &QarIZebInst::AsReal); }
HRESULT QarZebParm::AsString(QarUnicodeString& value) const
{
    return Read(Value(), plainValues, &QarIZebInst::AsString, value);
}
QarUnicodeString QarZebParm::AsString() const { return Read(Value(), &QarIZebInst::AsString); }
HRESULT QarZebParm::AsBoolean(QarZeb::Boolean& value) const
{
    return Read(Value(), {Kind::Boolean}, &QarIZebInst::AsBoolean, value);
}
QarZeb::Boolean QarZebParm::AsBoolean() const { return Read(Value(), &QarIZebInst::AsBoolean); }
HRESULT QarZebParm::AsObject(QarBaseUnknown_var& value) const
{
    return Read(Value(), {Kind::Object}, &QarIZebInst::AsObject, value);
}
QarBaseUnknown_var QarZebParm::AsObject() const { return Read(Value(), &QarIZebInst::AsObject); }

QarZeb::Boolean QarZebParm::Compare(const QarIValue_var& other) const
{
    const QarIZebParm_var parameter = other;
    return parameter && QarZebValueServices::RelativeCompare(Value(), parameter->Value()) != 0;
}

// Units

QarIZebMKSUnit_var QarZebParm::GetMKS() const
{
    if (unit_) return unit_;
    return startsWithoutUnit_ ? QarZebMKSUnit::Unknown() : type_->MKS();
}

QarZeb::Boolean QarZebParm::SetMKS(const QarIZebMKSUnit_var& unit)
{
    unit_ = QarZebMKSUnit::Shared(unit);
    return QarZeb::True;
}

// Names

QarZeb::Boolean QarZebParm::IsNamed() const { return details_ && details_->givenName.GetLengthInChar() != 0; }
QarUnicodeString QarZebParm::Name() const { return IsNamed() ? details_->givenName : Role(NULL_var); }
QarUnicodeString QarZebParm::Role(const QarIParmPublisher_var&) const
{
    return role_.GetLengthInChar() ? role_ : Type()->Name();
}

void QarZebParm::Rename(const QarUnicodeString& name)
{
    MakeDetails().givenName = name;
    if (const QarIJuxNamingManager_var manager = QarGlobalFunctions2::GetNamingManager())
        manager->MarkToRecompute(this);
    Send(GetRenameNotification());
}

void QarZebParm::SetFamily(const QarUnicodeString& family) { MakeDetails().family = family; }
QarUnicodeString QarZebParm::Family() const { return details_ ? details_->family : QarUnicodeString(); }

// Access and limits

QarZeb::Boolean QarZebParm::IsReadOnly() const
{
    return constant_ || access_ == ParmInvisible || access_ == ParmRead || Relation();
}

int QarZebParm::Visibility() const { return details_ ? details_->visibility : 0; }
void QarZebParm::SetVisibility(int visibility) { MakeDetails().visibility = visibility; }

QarIParmManipulator_var QarZebParm::CreateManipulator()
{
    return QarMake<QarZebParmManipulator>(this, MakeDetails().limits);
}

QarIParmManipulator_var QarZebParm::Manipulator() const
{
    const bool isRestricted = details_ && details_->limits.Restrict();
    return isRestricted ? QarMake<QarZebParmManipulator>(this, details_->limits) : NULL_var;
}

void QarZebParm::SetMinimumTolerance(double tolerance)
{
    MakeDetails().minimumTolerance = tolerance;
    details_->hasTolerance = 1;
}

void QarZebParm::SetMaximumTolerance(double tolerance)
{
    MakeDetails().maximumTolerance = tolerance;
    details_->hasTolerance = 1;
}

double QarZebParm::GetMinimumTolerance() const { return details_ ? details_->minimumTolerance : 0; }
double QarZebParm::GetMaximumTolerance() const { return details_ ? details_->maximumTolerance : 0; }
int QarZebParm::Exist() const { return details_ ? details_->hasTolerance : 0; }

// Relations

QarIParmValuator_var QarZebParm::Relation() const
{
    return details_ ? QarIParmValuator_var(details_->relation.GetComponent()) : NULL_var;
}

void QarZebParm::SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean)
{
    if (valuator || details_) MakeDetails().relation = QarBaseUnknown_WR(valuator);
}

QarListValQarBaseUnknown_var* QarZebParm::ImpactedRelations(int flag) const
{
    const QarISpecObject_var feature = AsObject();
    const QarIZebParm_var standsFor = feature;
    return standsFor ? standsFor->ImpactedRelations(flag) : nullptr;
}
