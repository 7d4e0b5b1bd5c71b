/*
 * Works out the unit of a call's result from the units of its arguments. Run calls the rule that
 * the operation's row points to and hands the unit to the result. Rules for operators compare or
 * combine the units of both sides; those for functions mostly compare the first argument with an
 * expected unit. Where units differ, QarZebUnitAdvice may still find that an argument fits, and
 * otherwise supplies advice for the error. Power may have to evaluate its exponent, so a check can
 * run part of the expression.
 */
#include "QarZebUnitCheck.h"

#include "QarDuvErrorManager.h"
#include "QarIZebFvar.h"
#include "QarIZebMKS.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebOperation.h"
#include "QarZebOperatorUnits.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebTextOperations.h"
#include "QarZebUnitErrors.h"
#include "QarZebValueServices.h"

#include <cmath>
#include <limits>
#include <string_view>

using Unit = QarIZebMKSUnit_var;
using CheckedUnit = QarZebUnitCheck::CheckedUnit;

namespace
{
Unit UnknownUnit() { return QarParmDictionary::GetVolatileFactory()->CreateMKSUnit(); }
Unit PlainNumber() { return QarParmDictionary::RealType->MKS(); }

// Returns the empty optional so that a rule can raise the error and give up in one return
// statement.
std::nullopt_t Refuse(const Unit& given, const Unit& expected, const QarUnicodeString& advice = "")
{
    QarZebAssignMKS error(given->Name(), expected->Name(), advice);
    QarDuvErrorManager::Instance()->ErrorThrow(&error);
    return std::nullopt;
}

std::optional<int> WholeNumber(double value)
{
    // Written as a negation so that NaN fails too. It also stops infinity, which 1 / 0 gives for
    // the exponent 0, before the cast to int. There is no lower bound because the callers pass
    // absolute values.
    if (!(value <= std::numeric_limits<int>::max())) return std::nullopt;
    const double whole = std::round(value);
    // The tolerance absorbs rounding, as when 1 / exponent should be 3. A rough exponent such as
    // 0.333 gives 3.003 and is no whole number.
    if (!QarZebValueServices::RelativeCompare(value, whole, 1e-8)) return std::nullopt;
    return static_cast<int>(whole);
}

// Units have whole powers and, where their exponents divide, roots. Null when there is none.
Unit Raised(const Unit& unit, double exponent)
{
    const std::optional<int> power = WholeNumber(std::abs(exponent)), root = WholeNumber(1 / std::abs(exponent));
    Unit raised;
    // A negative argument asks Power for a root. The exponent 0.5 has no whole power but the root
    // 2, so -2 is passed; 0.3 has neither and gives null.
    if ((!power && !root) || !unit->Power(power ? *power : -*root, raised)) return NULL_var;
    // Only the absolute value was used so far. For -2 the unit has been squared, and dividing a
    // plain number by it gives the inverse.
    if (exponent < 0) PlainNumber()->Divide(raised, raised);
    return raised;
}

// A computed exponent has no value before the first evaluation, so it is evaluated here.
std::optional<double> ExponentOf(QarZebEvaluator& power, const QarZebEvalContext* context)
{
    // A lambda because the value is read twice: as it stands, and again after the evaluation
    // below.
    const auto value = [&] {
        const QarIZebParm_var exponent = power.GetParm(1);
        return exponent && exponent->IsSet() ? std::optional(exponent->Value()->AsReal()) : std::nullopt;
    };
    if (const auto known = value()) return known;
    // A failure here isn't an error of the check. The exponent merely stays unknown, and Power
    // then sets no unit.
    const QarErrorScope forgotten(QarErrorScope::Forget);
    const QarZebEvalContextSimple own(QarZebEvalContext::SourceExpression); // attributes need one
    // Terms of a node count from 0, so 1 is the exponent, which is number 2 in the argument list.
    const bool isComputed = QarZebSucceeds([&] { power.EvalSubTerm(1, context ? context : &own); });
    return isComputed ? value() : std::nullopt;
}
} // namespace

bool QarZebUnitCheck::Run(const QarIZebParm_var& result) const
{
    // An operation without a rule passes the check with a null unit.
    const CheckedUnit unit = operation_.unit ? (this->*operation_.unit)() : Unit();
    if (!unit) return false;
    // A result that carries no unit is passed over, and the check still succeeds.
    if (const QarIZebMKS_var measure = result) measure->SetMKS(*unit);
    return true;
}

Unit QarZebUnitCheck::UnitOf(const QarIZebParm_var& parameter)
{
    const QarIZebMKS_var measure = parameter;
    return measure ? measure->GetMKS() : UnknownUnit();
}

// Operators

CheckedUnit QarZebUnitCheck::OfPair(std::string_view operation, const QarIZebParm_var& first,
                                    const QarIZebParm_var& second, const QarZebEvalContext* context)
{
    const Unit unit = UnitOf(first), other = UnitOf(second);
    // Units can count as equal while the first is unknown. The second is returned then, so that a
    // known unit isn't lost.
    if (unit->IsEqual(other)) return unit->IsKnown() ? unit : other;
    const auto isNumber = [&](const QarIZebParm_var& argument) {
        return QarZebUnitAdvice::ArgumentFits(argument, PlainNumber(), context);
    };
    if (isNumber(first) && isNumber(second)) return PlainNumber();
    // A zero takes the unit of the quantity beside it. For 0 + length the first unit is a plain
    // number, so the second is returned; for length + 0 it is the first.
    if (QarZebUnitAdvice::IsZeroBesideGiven(first, second, context)) return unit->IsEqual(PlainNumber()) ? other : unit;
    QarZebCompareMKS error(other->Name(), QarUnicodeString(operation), unit->Name(),
                           QarZebUnitAdvice::ForPair(first, second, operation, context));
    QarDuvErrorManager::Instance()->ErrorThrow(&error);
    return std::nullopt;
}

CheckedUnit QarZebUnitCheck::Sum() const { return OfPair(operation_.name, arguments_[1], arguments_[2], context_); }

CheckedUnit QarZebUnitCheck::Comparison() const
{
    const bool isLess = operation_.name == std::string_view("<"); // messages have always set it apart
    const bool fits = OfPair(isLess ? " < " : operation_.name, arguments_[1], arguments_[2], context_).has_value();
    // Only whether the units fit matters. The null unit leaves the truth value without one.
    return fits ? CheckedUnit(Unit()) : std::nullopt;
}

CheckedUnit QarZebUnitCheck::Product() const
{
    Unit product;
    UnitOf(1)->Multiply(UnitOf(2), product);
    return product;
}

CheckedUnit QarZebUnitCheck::Quotient() const
{
    Unit quotient;
    UnitOf(1)->Divide(UnitOf(2), quotient);
    return quotient;
}

CheckedUnit QarZebUnitCheck::Power() const
{
    const Unit base = UnitOf(1), exponent = UnitOf(2);
    if (!exponent->IsEqual(PlainNumber())) return Refuse(exponent, base);
    // Tested before the exponent's value is asked for, so a plain number as base needs no early
    // evaluation.
    if (base->IsEqual(PlainNumber())) return base; // any power of a number is one
    const std::optional<double> value = ExponentOf(evaluator_, context_);
    // Without a value nothing can be refused yet, so the check passes and sets no unit.
    if (!value) return Unit();
    const Unit raised = Raised(base, *value);
    // An area to the power 0.5 gives a length, but a length to the power 0.5 has no unit and ends
    // in the error below.
    if (raised) return raised;
    return Refuse(base, exponent, QarZebUnitAdvice::ForPower(arguments_[1], arguments_[2], context_));
}

bool QarZebUnitCheck::MayAssign(const QarIZebParm_var& target, const QarIZebParm_var& source)
{
    const Unit given = UnitOf(source);
    const bool isUndefined = source && source->Type()->IsaKindOf(QarZebContext::UndefinedType);
    // Besides equal units, a source of undefined type or with the unit "Nothing" may go into any
    // target.
    return UnitOf(target)->IsEqual(given) || isUndefined || given->Name() == "Nothing";
}

CheckedUnit QarZebUnitCheck::OfAssignment(const QarIZebParm_var& target, const QarIZebParm_var& source,
                                          const QarZebEvalContext* context)
{
    const Unit given = UnitOf(source), held = UnitOf(target);
    // An assignment that fits returns a null unit, as the operation itself has no unit to set.
    if (MayAssign(target, source) || QarZebUnitAdvice::ArgumentFits(source, held, context)) return Unit();
    QarUnicodeString advice = QarZebUnitAdvice::ForTarget(target, given, context);
    // Advice about the target comes first; advice about the source is the fallback.
    if (!advice.GetLengthInChar())
        advice = QarZebUnitAdvice::ForArgument(source, held, QarZebUnitAdvice::Counting, context);
    return Refuse(given, held, advice);
}

CheckedUnit QarZebUnitCheck::Assignment() const { return OfAssignment(arguments_[1], arguments_[2], context_); }

// Functions and methods

// The unit of the function's result, if the first argument has the expected one.
CheckedUnit QarZebUnitCheck::FitTo(const Unit& expected, QarZebUnitAdvice::Use use) const
{
    // QarZebCheckUnit is asked only when the units aren't compatible as they stand.
    const bool fits = UnitOf(1)->IsCompatible(expected) || QarZebCheckUnit(arguments_[1], expected, use, context_);
    // The unit comes from the operation's result type, not from the argument, so a function of an
    // angle can give a plain number.
    return fits ? CheckedUnit((*operation_.result)->MKS()) : std::nullopt;
}

CheckedUnit QarZebUnitCheck::OfNumber() const { return FitTo(PlainNumber(), QarZebUnitAdvice::Calculation); }
CheckedUnit QarZebUnitCheck::OfCount() const { return FitTo(PlainNumber(), QarZebUnitAdvice::Counting); }
CheckedUnit QarZebUnitCheck::OfAngle() const
{
    return FitTo(QarParmDictionary::AngleType->MKS(), QarZebUnitAdvice::Calculation);
}
CheckedUnit QarZebUnitCheck::OfAny() const { return UnitOf(1); }

CheckedUnit QarZebUnitCheck::Root() const
{
    const Unit given = UnitOf(1);
    Unit root;
    // -2 asks for the square root, as in Raised. The error names a plain number as the expected
    // unit.
    return given->Power(-2, root) ? CheckedUnit(root) : Refuse(given, PlainNumber());
}

// The unit's name may be known only at the evaluation. Until then, every argument is right.
CheckedUnit QarZebUnitCheck::Rounding() const
{
    const Unit given = UnitOf(1);
    const QarIZebInst_var name = QarIZebParm_var(arguments_[2])->Value();
    const QarIZebUnit_var unit =
        name ? QarZebGlobalFunctions::GetParmDictionary()->FindUnit(name->AsString()) : QarIZebUnit_var();
    // Reached while the name has no value, and also for a name that the dictionary doesn't know.
    if (!unit) return given;
    const Unit expected = unit->Magnitude()->MKS();
    // The named unit only has to be compatible. The result keeps the unit of the first argument.
    return given->IsCompatible(expected) ? CheckedUnit(given) : Refuse(given, expected);
}

CheckedUnit QarZebUnitCheck::Counting() const { return PlainNumber(); }

// Only a constant name is known before the run.
CheckedUnit QarZebUnitCheck::Reading() const
{
    const QarIZebFvar_var name = evaluator_.Node().GetSubExpr(1);
    // A computed name leaves the unit open, and ToDimension settles the magnitude when it runs.
    if (!name || !name->IsConst()) return UnknownUnit();
    // A constant name that matches no magnitude is thus an error at the check already, before any
    // evaluation.
    const QarIZebMagnitude_var magnitude = QarZebFindMagnitude(name->Value()->AsString(), context_);
    return magnitude ? CheckedUnit(magnitude->MKS()) : std::nullopt;
}
