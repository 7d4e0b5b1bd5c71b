/*
 * Evaluates a comparison and writes the outcome into two parameters of the feature, satisfaction
 * and distance. TakeResult fills them and EndInFailure unsets them. IsRespected, GetDistance,
 * GetLHSValue and GetMagnitude first go through EvaluatedComparison, which forces a new
 * evaluation, whereas GetBound and GetConstraintType read the comparison as it stands. They share
 * the state in evaluation_: hasFailed turns the distance and the left side into NaN, and
 * isUnderWay keeps one evaluation from starting another.
 */
#include "QarIRedrawEvent.h"
#include "QarISpecAttribute.h"
#include "QarIZebCheck.h"
#include "QarIZebParmFactory.h"
#include "QarIZebType.h"
#include "QarOptConstraintExpFeat.h"
#include "QarParmDictionary.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationFeat.h"
#include "QarZebSpecKeys.h"

#include <cmath>
#include <limits>

// An optimisation constraint: a comparison with a number. Two parameters of its own say whether it is satisfied, and by
// how much its left side is beyond the bound. It is evaluated when the document is updated or the optimiser asks.
class QarOptConstraintFeat : public QarZebRelationFeat, public virtual QarIOptConstraint, public virtual QarIZebCheck
{
    QAR_CLASS(QarOptConstraintFeat, QarZebRelationFeat, QarIOptConstraint, QarIZebCheck)
  public:
    const QarZebRelationKind& Kind() const override { return QarZebRelationKind::Of(QarZebContext::OptConstraintType); }
    // Whether it is satisfied, as far as that is known. An inactive one disturbs nobody.
    QarZeb::Boolean Evaluate() override;
    void RestoreEvents() override;

    ConstraintType GetConstraintType() override;
    // Nothing satisfies "<>".
    int IsRespected() override;
    double GetDistance() override;
    // In the unit of the bound: made anew when that has changed.
    QarIZebParm_var GetDistanceParameter() override;
    double GetLHSValue() override;
    double GetBound() override;
    QarIZebMagnitude_var GetMagnitude() override;

    void SetPrecision(double precision) override;
    double GetPrecision() override { return Feature() ? Feature()->GetReal(QARZEB_SPECKEY_cstprecision) : 0; }
    void SetPriority(const unsigned int& priority) override;
    unsigned int GetPriority() override { return Feature() ? Feature()->GetInteger(QARZEB_SPECKEY_cstpriority) : 0; }
    void SetWeight(double weight) override;
    double GetWeight() override;

    QarIZebParm_var GetResultParameter() override { return OwnParameter(QARZEB_SPECKEY_satisfaction); }
    QarUnicodeString GetWarningMessage() override { return {}; }
    QarIZebParm_var GetWarningMessageParameter() override { return NULL_var; }
    void SetWarningMessage(const char*, const char*) override {}
    void SetWarningMessage(const QarUnicodeString&) override {}
    QarIZebParm_var GetSeverityParameter() override { return NULL_var; }
    void SetSeverity(const int&) override {}

  protected:
    void TakeResult() override;
    void EndInFailure() override;

  private:
    // Null without text.
    QarOptConstraintExpFeat* Comparison() const { return QarCast<QarOptConstraintExpFeat>(Text()); }
    QarOptConstraintExpFeat* EvaluatedComparison();
    // No number when an input has no value or the evaluation has failed.
    double Distance();
    bool IsWithinPrecision();
    void TakeDistance(const QarIZebParm_var& parameter);
};
QAR_EXTENSION(QarOptConstraintFeat, "OptimizationConstraint");

// NaN makes every ordering test false, so that an unknown distance is never within the precision.
// TakeDistance turns it into a parameter without value.
static constexpr double unknown = std::numeric_limits<double>::quiet_NaN();

// Evaluation

QarZeb::Boolean QarOptConstraintFeat::Evaluate()
{
    // The order matters: an inactive constraint is true without any evaluation, and the parameter
    // is read only after the base class has evaluated.
    return !IsActivated() || (QarZebRelationFeat::Evaluate() && IsTrue(GetResultParameter()));
}

void QarOptConstraintFeat::TakeResult()
{
    // Asking for the parameter also replaces it when the magnitude of the bound has changed, so
    // that the value goes into one of the right type.
    TakeDistance(GetDistanceParameter());
    if (const QarIZebParm_var satisfaction = GetResultParameter())
        satisfaction->Valuate(QarZeb::Boolean(IsWithinPrecision()));
    QarRedraw(Feature());
}

void QarOptConstraintFeat::EndInFailure()
{
    QarZebRelationFeat::EndInFailure();
    // The distance is looked up with OwnParameter, since GetDistanceParameter might create a
    // parameter only for it to be unset. Either of the two may not exist yet.
    for (const QarIZebParm_var& result : {GetResultParameter(), OwnParameter(QARZEB_SPECKEY_distance)})
        if (result) result->Unset();
}

double QarOptConstraintFeat::Distance()
{
    // Tested first, so that a failed evaluation gives NaN even without a comparison, where the
    // answer would otherwise be 0.
    if (evaluation_.hasFailed) return unknown;
    return Comparison() ? Comparison()->Distance() : 0;
}

void QarOptConstraintFeat::TakeDistance(const QarIZebParm_var& parameter)
{
    const double distance = Distance();
    if (std::isnan(distance))
        parameter->Unset();
    else
        parameter->Valuate(distance);
}

bool QarOptConstraintFeat::IsWithinPrecision()
{
    const ConstraintType type = GetConstraintType();
    const double distance = Distance();
    // The sign of the distance doesn't count: with a precision of 0.1, both 0.05 and -0.05 pass
    // and 0.2 doesn't. The types NoConstraint and Different fail whatever the distance is.
    return type != NoConstraint && type != Different && GetPrecision() >= std::abs(distance);
}

void QarOptConstraintFeat::RestoreEvents()
{
    QarZebRelationFeat::RestoreEvents();
    if (IsActivated()) Tell(GetEvaluateNotification());
}

// The comparison

// Evaluates anew each time, since undo and redo change the inputs without telling. Those who are told of this
// evaluation may ask meanwhile: for them it isn't repeated.
QarOptConstraintExpFeat* QarOptConstraintFeat::EvaluatedComparison()
{
    if (!evaluation_.isUnderWay) {
        // Lasts to the end of the block. Whoever asks during the evaluation finds isUnderWay set
        // and gets the comparison as it stands, without a further round.
        const UnderWay underWay(*this);
        SetOutdated();
        // Returns at once when the constraint is inactive, so that the comparison is then handed
        // back without having been evaluated.
        Evaluate();
    }
    return Comparison();
}

QarIOptConstraint::ConstraintType QarOptConstraintFeat::GetConstraintType()
{
    // Without a text the type is Equal and the distance 0, so that such a constraint is within any
    // precision from 0 upwards unless its evaluation has failed.
    return Comparison() ? Comparison()->GetConstraintType() : Equal;
}

double QarOptConstraintFeat::GetBound() { return Comparison() ? Comparison()->Bound() : 0; }

int QarOptConstraintFeat::IsRespected()
{
    EvaluatedComparison();
    // Judges by the distance itself, not by the satisfaction parameter as Evaluate does. An
    // inactive constraint is therefore not taken as satisfied merely for being inactive.
    return IsWithinPrecision();
}

double QarOptConstraintFeat::GetDistance()
{
    EvaluatedComparison();
    // The distance parameter keeps the sign, this answer doesn't: -3 there is 3 here. After a
    // failure it is still NaN.
    return std::abs(Distance());
}

double QarOptConstraintFeat::GetLHSValue()
{
    auto* comparison = EvaluatedComparison();
    // Has to follow EvaluatedComparison, since the flag must tell of the evaluation just made and
    // not of an earlier one.
    if (evaluation_.hasFailed) return unknown;
    return comparison ? comparison->LHSValue() : 0;
}

QarIZebMagnitude_var QarOptConstraintFeat::GetMagnitude()
{
    auto* comparison = EvaluatedComparison();
    return comparison ? comparison->GetMagnitude() : NULL_var;
}

QarIZebParm_var QarOptConstraintFeat::GetDistanceParameter()
{
    if (!Comparison()) return NULL_var;
    const QarIZebMagnitude_var magnitude = Comparison()->GetMagnitude();
    const QarIZebParm_var former = OwnParameter(QARZEB_SPECKEY_distance);
    if (former && QarIZebMagnitude_var(former->Type()) == magnitude) return former;
    if (former) RemoveChild(former);

    // A bound without magnitude is a plain number, for which a real parameter will do.
    const QarIZebType_var type = magnitude ? QarIZebType_var(magnitude) : QarParmDictionary::RealType;
    const QarIZebParm_var parameter = QarIZebParmFactory_var(GetContainer())->CreateParm(type, "DistanceToS");
    // The user may only read it, because each result overwrites the value.
    parameter->SetUserAccess(QarIZebParm::ParmRead);
    Feature()->SetSpecObject(QARZEB_SPECKEY_distance, parameter);
    Append(parameter);
    // A new parameter is still empty. If the constraint is up to date, no evaluation is due that
    // would fill it, so the known distance is written now; otherwise TakeResult does it later.
    if (IsUpdated()) TakeDistance(parameter);
    return parameter;
}

// Settings for the optimiser

void QarOptConstraintFeat::SetPrecision(double precision)
{
    if (!Feature()) return;
    Feature()->SetReal(QARZEB_SPECKEY_cstprecision, precision);
    // The same distance may be judged differently now: 0.05 passes with a precision of 0.1 and
    // fails with 0.01. The satisfaction is therefore found anew before the change is recorded.
    // Priority and weight have no part in that judgement, so their setters only store and record.
    if (CanBeEvaluated()) EvaluatedComparison();
    QarZebRecordChange(Feature(), QarZebChangeKind::Change, "OPTCONSTRAINT : Change Precision");
}

void QarOptConstraintFeat::SetPriority(const unsigned int& priority)
{
    if (!Feature()) return;
    Feature()->SetInteger(QARZEB_SPECKEY_cstpriority, static_cast<int>(priority));
    QarZebRecordChange(Feature(), QarZebChangeKind::Change, "OPTCONSTRAINT : Change priority");
}

void QarOptConstraintFeat::SetWeight(double weight)
{
    if (!Feature()) return;
    // The attribute is added when a weight is first set on a feature that lacks it. As long as it
    // has no value, GetWeight answers 1.
    if (!Feature()->HasAttribute(QARZEB_SPECKEY_weight)) Feature()->AddAttribute(QARZEB_SPECATTR_weight, TCReal);
    Feature()->SetReal(QARZEB_SPECKEY_weight, weight);
    QarZebRecordChange(Feature(), QarZebChangeKind::Change, "OPTCONSTRAINT : Change Weight");
}

double QarOptConstraintFeat::GetWeight()
{
    constexpr double byDefault = 1;
    const bool isSet = Feature() && Feature()->HasValue(QARZEB_SPECKEY_weight);
    return isSet ? Feature()->GetReal(QARZEB_SPECKEY_weight) : byDefault;
}
