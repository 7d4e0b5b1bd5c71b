// The unit check of operators and of the methods of texts.

#include "QarZebOperatorUnits.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIZebFvar.h"
#include "QarIZebMKS.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebEvaluatorBase.h"
#include "QarZebFctExpr.h"
#include "QarZebLateUnitCheck.h"
#include "QarZebSourceText.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebTextOperations.h"
#include "QarZebUnitErrors.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace
{
using Id = QarZebEvaluatorBase::Id;
using Unit = QarIZebMKSUnit_var;
// The unit of the result, null where the operation sets none; nothing when the units don't fit.
using CheckedUnit = std::optional<Unit>;

Unit PlainNumber() { return QarParmDictionary::RealType->MKS(); }

Unit UnitOf(const QarIZebParm_var& parameter)
{
    const QarIZebMKS_var measure = parameter;
    return measure ? measure->GetMKS() : QarParmDictionary::GetVolatileFactory()->CreateMKSUnit();
}

CheckedUnit RefuseAssignment(const Unit& given, const Unit& expected)
{
    QarZebAssignMKS error(given->Name(), expected->Name(), "");
    QarDuvErrorManager::Instance()->ErrorThrow(&error);
    return std::nullopt;
}

CheckedUnit CheckAssignment(const QarIZebParm_var& target, const QarIZebParm_var& source)
{
    const Unit expected = UnitOf(target), given = UnitOf(source);
    const bool isUndefined = source && source->Type()->IsaKindOf(QarZebContext::UndefinedType);
    if (expected->IsEqual(given) || isUndefined || given->Name() == "Nothing") return Unit();
    return RefuseAssignment(given, expected);
}

std::optional<int> WholeNumber(double value)
{
    if (!(value <= std::numeric_limits<int>::max())) return std::nullopt;
    const double whole = std::round(value);
    if (!QarZebValueServices::RelativeCompare(value, whole, 1e-8)) return std::nullopt;
    return static_cast<int>(whole);
}

// Units have whole powers and, where their exponents divide, roots. Null when there is none.
Unit Raised(const Unit& unit, double exponent)
{
    const std::optional<int> power = WholeNumber(std::abs(exponent)), root = WholeNumber(1 / std::abs(exponent));
    Unit raised;
    if ((!power && !root) || !unit->Power(power ? *power : -*root, raised)) return NULL_var;
    if (exponent < 0) PlainNumber()->Divide(raised, raised);
    return raised;
}

// What is computed has no value before the first evaluation.
std::optional<double> ExponentOf(QarZebEvaluatorBase& power, const QarZebEvalContext* context)
{
    const auto value = [&] {
        const QarIZebParm_var exponent = power.GetParm(1);
        return exponent && exponent->IsSet() ? std::optional(exponent->Value()->AsReal()) : std::nullopt;
    };
    if (const auto known = value()) return known;
    const QarErrorScope forgotten(QarErrorScope::Forget);
    const QarZebEvalContextSimple own(QarZebEvalContext::SourceExpression); // attributes need one
    try {
        power.EvalSubTerm(1, context ? context : &own);
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw;
    } catch (const QarError::ThrowSmartPtr&) {
        return std::nullopt;
    }
    return value();
}

CheckedUnit CheckPower(QarZebEvaluatorBase& power, const Unit& base, const Unit& exponent,
                       const QarZebEvalContext* context)
{
    if (!exponent->IsEqual(PlainNumber())) return RefuseAssignment(exponent, base);
    if (base->IsEqual(PlainNumber())) return base; // any power of a number is one
    const std::optional<double> value = ExponentOf(power, context);
    if (!value) return Unit();
    const Unit raised = Raised(base, *value);
    return raised ? CheckedUnit(raised) : RefuseAssignment(exponent, base);
}

// Only a constant name is known before the run.
CheckedUnit UnitOfMagnitude(const QarIZebFvar_var& name, const QarZebEvalContext* context)
{
    if (!name || !name->IsConst()) return QarParmDictionary::GetVolatileFactory()->CreateMKSUnit();
    const QarIZebMagnitude_var magnitude = QarZebFindMagnitude(name->Value()->AsString(), context);
    return magnitude ? CheckedUnit(magnitude->MKS()) : std::nullopt;
}

// A quantity of unknown unit fits every other.
CheckedUnit Sum(const char* operation, const Unit& first, const Unit& second)
{
    if (first->IsEqual(second)) return first->IsKnown() ? first : second;
    QarZebCompareMKS error(second->Name(), operation, first->Name());
    QarDuvErrorManager::Instance()->ErrorThrow(&error);
    return std::nullopt;
}

CheckedUnit Comparison(const char* operation, const Unit& first, const Unit& second)
{
    return Sum(operation, first, second) ? CheckedUnit(Unit()) : std::nullopt;
}

CheckedUnit Negation(const char*, const Unit& first, const Unit&) { return first; }
CheckedUnit Plain(const char*, const Unit&, const Unit&) { return PlainNumber(); }

CheckedUnit Product(const char*, const Unit& first, const Unit& second)
{
    Unit product;
    first->Multiply(second, product);
    return product;
}

CheckedUnit Quotient(const char*, const Unit& first, const Unit& second)
{
    Unit quotient;
    first->Divide(second, quotient);
    return quotient;
}

// What the units of one or two operands give.
struct UnitRule {
    Id id;
    CheckedUnit (*check)(const char* operation, const Unit& first, const Unit& second);
    const char* operation = ""; // as the error names it
};

constexpr UnitRule Rules[] = {
    {Id::AddIntegers, &Sum, "+"},
    {Id::AddReals, &Sum, "+"},
    {Id::SubtractIntegers, &Sum, "-"},
    {Id::SubtractReals, &Sum, "-"},
    {Id::NegateInteger, &Negation},
    {Id::NegateReal, &Negation},
    {Id::MultiplyIntegers, &Product},
    {Id::MultiplyReals, &Product},
    {Id::Divide, &Quotient},
    {Id::Equal, &Comparison, "=="},
    {Id::Different, &Comparison, "<>"},
    {Id::GreaterIntegers, &Comparison, ">"},
    {Id::GreaterReals, &Comparison, ">"},
    {Id::NotLessIntegers, &Comparison, ">="},
    {Id::NotLessReals, &Comparison, ">="},
    {Id::LessIntegers, &Comparison, " < "},
    {Id::LessReals, &Comparison, " < "},
    {Id::NotGreaterIntegers, &Comparison, "<="},
    {Id::NotGreaterReals, &Comparison, "<="},
    {Id::Search, &Plain},
    {Id::Length, &Plain},
    {Id::ToReal, &Plain},
};
} // namespace

bool QarZebTakesUnit(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context)
{
    return QarZebLateUnitCheck([&] { return CheckAssignment(target, source).has_value(); }, context);
}

void QarZebFindUnit(const QarIZebParm_var& argument, const QarZebEvalContext* context)
{
    if (UnitOf(argument)->IsKnown()) return;
    const QarIZebTerm_var operand = QarZebOperandWith(argument, context);
    const QarZebFctExpr* computed = operand ? operand->Node().AsCall() : nullptr;
    if (!computed || computed->HasOpenUnits()) return;
    const QarErrorScope forgotten(QarErrorScope::Forget);
    operand->CheckMagnitude(nullptr);
}

bool QarZebFindCommonUnit(const QarListValQarBaseUnknown_var& numbers, int count, const char* operation,
                          QarIZebMKSUnit_var& unit)
{
    unit = QarParmDictionary::GetVolatileFactory()->CreateMKSUnit();
    for (int i = 1; i <= count; ++i) {
        const CheckedUnit common = Sum(operation, unit, UnitOf(numbers[i]));
        if (!common) return false;
        unit = *common;
    }
    return true;
}

QarZeb::Boolean QarZebEvaluatorBase::DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments,
                                                      const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const Unit first = UnitOf(GetParm(0)), second = arguments->Size() > 1 ? UnitOf(GetParm(1)) : Unit();
    CheckedUnit unit = Unit();
    if (id_ == Assign || id_ == AssignCast) unit = CheckAssignment(GetParm(0), GetParm(1));
    if (id_ == ToDimension) unit = UnitOfMagnitude(Expr().GetSubExpr(1), context);
    if (id_ == Power) unit = CheckPower(*this, first, second, context);
    const auto* rule = std::ranges::find(Rules, id_, &UnitRule::id);
    if (rule != std::end(Rules)) unit = rule->check(rule->operation, first, second);

    if (!unit) return QarZeb::False;
    if (const QarIZebMKS_var measure = result) measure->SetMKS(*unit);
    return QarZeb::True;
}
