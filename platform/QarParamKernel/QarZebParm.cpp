/*
 * Keeps a parameter entirely in memory. What few parameters need, such as a given name, tolerances
 * and the driving relation, lies in a block that is made when first written; until then the
 * getters answer with defaults. Changes of name, role or access are reported to QarKnownNames, and
 * a change of relation to QarZebValuePlaces, so a new setter for such things has to report them,
 * too.
 */
#include "QarZebParm.h"

#include "QarIParmPublisher.h"
#include "QarIParmValuator.h"
#include "QarISpecObject.h"
#include "QarKnownNames.h"
#include "QarParmDictionary.h"
#include "QarSysWeakRef.h"
#include "QarZebContext.h"
#include "QarZebMKSUnit.h"
#include "QarZebValuePlaces.h"

struct QarZebParm::Details {
    QarUnicodeString givenName, family;
    int visibility = 0;
    double minimumTolerance = 0, maximumTolerance = 0;
    int hasTolerance = 0;
    QarBaseUnknown_WR relation; // weak, since it holds its parameters
};

QarZebParm::QarZebParm(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean,
                       const QarIZebInst_var& value, QarZeb::Boolean)
    : QarZebParmBase(type ? type : QarZebContext::UndefinedType),
      role_(name),
      startsWithoutUnit_(!value && type == QarParmDictionary::RealType)
{
    if (value) QarZebParm::Valuate(value);
}

QarZebParm::QarZebParm(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean)
    : QarZebParmBase(value ? value->Type() : QarIZebType_var()), role_(name)
{
    if (!type_) type_ = QarZebContext::UndefinedType;
    // The value is shared until somebody writes.
    if (QarZebInst* own = QarZebInst::Own(value)) {
        kind_ = own->GetKind();
        value_ = own;
    } else {
        QarZebParm::Valuate(value);
    }
}

// Delegates first, so that the assignment finds a complete, unset parameter to overwrite.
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
    QarKnownNames::Change(*this);
    // Runs also when only this parameter has limits, to set them back to none.
    if (other.limits_ || limits_) MakeLimits() = other.limits_ ? *other.limits_ : QarZebParmLimits();
    if (!other.details_ && !details_) return *this;
    // The relation drives this parameter and isn't part of what is copied, so it is saved before
    // the block is overwritten and put back after it.
    const QarBaseUnknown_WR relation = MakeDetails().relation;
    *details_ = other.details_ ? *other.details_ : Details();
    details_->relation = relation;
    return *this;
}

// Defined here because the unique_ptr can delete Details only where that type is complete.
QarZebParm::~QarZebParm() = default;

QarZebParm::Details& QarZebParm::MakeDetails()
{
    if (!details_) details_ = std::make_unique<Details>();
    return *details_;
}

void QarZebParm::ChangeComponentState(int from, int to)
{
    // Listeners are told before the base class deals with the end of the object.
    if (to == outOfMemory) Send(GetDeleteNotification());
    QarBaseUnknown::ChangeComponentState(from, to);
}

QarIZebMKSUnit_var QarZebParm::GetMKS() const
{
    return startsWithoutUnit_ && !unit_ ? QarZebMKSUnit::Unknown() : QarZebParmBase::GetMKS();
}

// Names

QarZeb::Boolean QarZebParm::IsNamed() const { return details_ && details_->givenName.GetLengthInChar() != 0; }
// An unnamed parameter shows its role here, while IsNamed() stays false.
QarUnicodeString QarZebParm::Name() const { return IsNamed() ? details_->givenName : Role(NULL_var); }

void QarZebParm::Rename(const QarUnicodeString& name)
{
    MakeDetails().givenName = name;
    QarKnownNames::Change(*this);
    // Comes last, so that listeners who ask for the name get the new one.
    TellOfName();
}

void QarZebParm::SetInternalRole(const QarUnicodeString& role)
{
    role_ = role;
    QarKnownNames::Change(*this);
}

void QarZebParm::SetUserAccess(UserAccessMode mode)
{
    access_ = mode;
    QarKnownNames::Change(*this);
}

void QarZebParm::SetFamily(const QarUnicodeString& family) { MakeDetails().family = family; }
QarUnicodeString QarZebParm::Family() const { return details_ ? details_->family : QarUnicodeString(); }

int QarZebParm::Visibility() const { return details_ ? details_->visibility : 0; }
void QarZebParm::SetVisibility(int visibility) { MakeDetails().visibility = visibility; }

void QarZebParm::SetMinimumTolerance(double tolerance)
{
    MakeDetails().minimumTolerance = tolerance;
    // MakeDetails() above has made the block. The flag is shared by both tolerances and stays set,
    // so a tolerance of 0 counts as given.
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
    // The reference is weak, so this is null again once the relation is gone.
    return details_ ? QarIParmValuator_var(details_->relation.GetComponent()) : NULL_var;
}

void QarZebParm::SetRelation(const QarIParmValuator_var& valuator, QarZeb::Boolean)
{
    // Taking away a relation that was never set needs no block and no news.
    if (!valuator && !details_) return;
    MakeDetails().relation = QarBaseUnknown_WR(valuator);
    QarZebValuePlaces::Change(); // not everybody may write it from now on
}

QarListValQarBaseUnknown_var* QarZebParm::ImpactedRelations(int flag) const
{
    const QarISpecObject_var feature = AsObject();
    const QarIZebParm_var standsFor = feature;
    return standsFor ? standsFor->ImpactedRelations(flag) : nullptr;
}
