/*
 * Computes the numeric functions of the language and registers each with its types and, where it
 * has one, its unit check. Simple ones are rows of a table: a formula on plain numbers, in some
 * rows with a Refuse function that reports bad arguments, and a unit rule, all run by
 * QarZebEvaluatorMath. The others have a body that reads the argument list itself, such as Int or
 * Min, and most of these are paired with a Check function that settles the unit of the result.
 * QarZebAddMathFunctions registers both kinds, and QarZebMathFunctions hands out the table alone.
 * Rand and SRand share the state of one random generator.
 */
#include "QarDuvEvaluationError.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarRandom.h"
#include "QarZebBuiltins.h"
#include "QarZebEvalContextSimple.h"
#include "QarZebEvaluatorMath.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebInst.h"
#include "QarZebOperation.h"
#include "QarZebOperatorUnits.h"
#include "QarZebValueServices.h"

#include <cmath>
#include <limits>
#include <optional>

namespace
{
// Rounding errors must not show: the cosine of a right angle is 0.
double SnapToZero(double x) { return std::abs(x) > 1e-7 ? x : 0; }

// Keeps ceil, floor and mod from jumping a whole step over a rounding error: the ceiling of
// 3.000000001 is 3, not 4. A number farther than the tolerance from an integer comes back
// unchanged.
double SnapToInteger(double x)
{
    const double nearest = std::round(x);
    return QarZebValueServices::AbsoluteCompare(x, nearest, 1e-8) ? nearest : x;
}

// Rounds halves away from zero, even if a rounding error has made them a little smaller.
double RoundOff(double x) { return std::round(x + std::copysign(1e-8, x)); }

// Shifts the decimals to the left of the point, rounds and shifts back. 1.005 with 2 decimals
// gives 100.49999999999999, which the one-argument RoundOff lifts to 101, so the result is 1.01.
double RoundOff(double x, int decimals)
{
    const double scale = std::pow(10.0, decimals), scaled = x * scale;
    // If scaling overflows, as for 1e300 with 10 decimals, the number has no such decimals to lose
    // and is returned as it is. Infinity and NaN pass through the same way.
    return std::isfinite(scaled) ? RoundOff(scaled) / scale : x;
}

QarUnicodeString Message(const char* key, std::initializer_list<QarUnicodeString> parameters = {})
{
    return QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, key, parameters);
}

// Returns true once it has raised an error. An argument that is itself NaN gives false and no
// message, since the function is not to blame for it.
bool RefuseNumber(const QarZebOperationCall& call)
{
    if (std::isnan(call.Real(1))) return false;
    QarDuvEvaluationError::RaiseInContext(Message("OutOfBounds") + call.operation.name, call.context);
    return true;
}

// At a right angle std::tan gives a huge finite number, because the angle cannot be stored
// exactly. The snapped cosine finds the pole instead, and NaN marks it.
constexpr auto tangent = [](double x) {
    return SnapToZero(std::cos(x)) == 0 ? std::numeric_limits<double>::quiet_NaN() : std::tan(SnapToZero(x));
};

// An evaluation that goes on after the error gets a huge number.
bool RefusePole(const QarZebOperationCall& call)
{
    // The sign follows the sine: 1e9 at 90 degrees, -1e9 at 270. It must be set before the error
    // is raised, in case raising leaves this function.
    call.result.Valuate(std::copysign(1e9, std::sin(call.Real(1))));
    QarDuvEvaluationError::RaiseInContext(Message("DividedBy0"), call.context);
    return true;
}

// Works on whole parts, and the result has the sign of x: 6.999999999 and 4 give 3, -7.5 and 4
// give -3. A divisor between -1 and 1 is cut to 0, for which fmod returns NaN.
constexpr auto remainder = [](double x, double n) {
    return std::fmod(std::trunc(SnapToInteger(x)), std::trunc(n)) + 0.0; // an integer has no -0
};

bool RefuseZero(const QarZebOperationCall& call)
{
    // Cuts the divisor just as remainder does, so 0.5 is refused as well as 0.
    if (std::trunc(call.Real(2)) != 0) return false;
    QarDuvEvaluationError::RaiseInContext(Message("DividedBy0"), call.context);
    return true;
}

// Rounds to a number of decimals, in the unit that the second argument names. If that is empty, in the stored unit.
void RoundInUnit(const QarZebOperationCall& call)
{
    const double x = call.Real(1);
    const QarUnicodeString symbol = call.Value(2)->Show();
    const int decimals = call.Integer(3);
    // This return and the one for an unknown unit leave the result without a new value.
    if (decimals < 0) return QarDuvEvaluationError::RaiseInContext(Message("nbDecError"), call.context);
    if (!symbol.GetLengthInChar()) return call.result.Valuate(RoundOff(x, decimals));
    const QarIZebUnit_var unit = QarZebGlobalFunctions::GetParmDictionary()->FindUnit(symbol);
    if (!unit) return QarDuvEvaluationError::RaiseInContext(Message("NotMagnitude", {symbol}), call.context);
    // Only the decimals in the named unit count: a value that is 12.3456 there becomes 12.3 with 1
    // decimal and is then converted back, as results are stored in MKS.
    call.result.Valuate(unit->ConvertToMKS(RoundOff(unit->ConvertFromMKS(x), decimals)));
}

using Unit = QarZebUnitCheck;

// Pointers to the type handles, not copies: the table below is initialized at compile time, when
// the addresses are known but the handles cannot be read yet.
constexpr const QarIZebType_var *real = &QarParmDictionary::RealType, *angle = &QarParmDictionary::AngleType,
                                *integer = &QarParmDictionary::IntegerType, *boolean = &QarParmDictionary::BooleanType,
                                *text = &QarParmDictionary::StringType;

// In order of registration.
constinit const QarZebOperation functions[] = {
    {0, "cos", {real}, real, [](double x) { return SnapToZero(std::cos(x)); }, &Unit::OfAngle},
    {1, "tan", {real}, real, {tangent, &RefusePole}, &Unit::OfAngle},
    {2, "sin", {real}, real, [](double x) { return SnapToZero(std::sin(x)); }, &Unit::OfAngle},
    {3, "sqrt", {real}, real, {[](double x) { return std::sqrt(x); }, &RefuseNumber}, &Unit::Root},
    {4, "asin", {real}, angle, {[](double x) { return std::asin(SnapToZero(x)); }, &RefuseNumber}, &Unit::OfNumber},
    {5, "acos", {real}, angle, {[](double x) { return std::acos(SnapToZero(x)); }, &RefuseNumber}, &Unit::OfNumber},
    {6, "atan", {real}, angle, [](double x) { return std::atan(SnapToZero(x)); }, &Unit::OfNumber},
    {7, "sinh", {real}, real, [](double x) { return std::sinh(SnapToZero(x)); }, &Unit::OfNumber},
    {8, "cosh", {real}, real, [](double x) { return std::cosh(SnapToZero(x)); }, &Unit::OfNumber},
    {9, "tanh", {real}, real, [](double x) { return std::tanh(SnapToZero(x)); }, &Unit::OfNumber},
    {21, "asinh", {real}, real, [](double x) { return std::asinh(x); }, &Unit::OfNumber},
    {20, "acosh", {real}, real, [](double x) { return std::acosh(x); }, &Unit::OfNumber},
    {22, "atanh", {real}, real, [](double x) { return std::atanh(x); }, &Unit::OfNumber},
    {10, "log", {real}, real, {[](double x) { return std::log10(x); }, &RefuseNumber}, &Unit::OfNumber},
    {11, "ln", {real}, real, {[](double x) { return std::log(x); }, &RefuseNumber}, &Unit::OfNumber},
    {12, "exp", {real}, real, [](double x) { return std::exp(SnapToZero(x)); }, &Unit::OfNumber},
    {13, "abs", {real}, real, [](double x) { return std::abs(x); }, &Unit::OfAny},
    {24, "not", {boolean}, boolean, [](double x) { return x == 0; }, &Unit::OfAny},
    {14, "ceil", {real}, real, [](double x) { return std::ceil(SnapToInteger(x)); }, &Unit::OfCount},
    {16, "floor", {real}, real, [](double x) { return std::floor(SnapToInteger(x)); }, &Unit::OfCount},
    {15, "round", {real}, real, [](double x) { return RoundOff(x); }, &Unit::OfCount},
    {25, "round", {real, text, integer}, real, &RoundInUnit, &Unit::Rounding},
    {19, "mod", {real, integer}, real, {remainder, &RefuseZero}, &Unit::OfCount},
};

// Integers

void Int(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "int";
    if (QarDuvEvalUnsetError::Generate(arguments, context, operation)) return;
    const double x = QarZebArguments(arguments).Real(1);
    // Must come before the cast, because converting a double that an int cannot hold is undefined
    // in C++.
    const bool fits = QarZebInst::IsInRange(x) && QarZebInst::IsInRange(-x); // no number doesn't
    if (!fits)
        return QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName,
                                                     "IntegerOverflowError", {}, context);
    result->Valuate(static_cast<int>(QarZebInst::WholePart(x)));
}

// Random numbers

void Rand(QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    QarZebEvalContextSimple::InitRandSeed();
    result->Valuate(QarRand() / 32767.0);
}

void SRand(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext*)
{
    const QarIZebParm_var seed = (*arguments)[1];
    // Without a seed the generator keeps its current sequence.
    if (!seed->IsSet()) return;
    QarZebEvalContextSimple::InitRandSeed(); // else the first random number would replace this seed
    // A negative seed wraps around to a large unsigned number, so it is as usable as a positive
    // one.
    QarSRand(static_cast<unsigned>(seed->Value()->AsInteger()));
    QarRand(); // the first number after a seed resembles it
}

// The smallest and the greatest

void ValuateExtremum(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                     const QarZebEvalContext* context, const QarUnicodeString& operation,
                     double (*choose)(double, double))
{
    // Unlike the other bodies, this one goes on after an unset argument has been reported: 5,
    // unset and 3 still have the minimum 3.
    const bool isTold = QarDuvEvalUnsetError::Generate(arguments, context, operation);
    std::optional<double> chosen;
    for (const QarIZebParm_var argument : *arguments) {
        if (!argument || !argument->IsSet()) continue;
        const double x = argument->Value()->AsReal();
        // The first value found starts the search, so no artificial limit can end up as the
        // result. With fmin and fmax a NaN loses against a number.
        chosen = chosen ? choose(*chosen, x) : x;
    }
    if (chosen) return result->Valuate(*chosen);
    // One message is enough when the unset arguments have been reported already.
    if (isTold) return;
    const QarUnicodeString text = QarMsgCatalog::BuildMessage(
        QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName, "ResultOfOperationIsUnset", &operation, 1,
        "The result of the operation " + operation + " is unset. Please check the operation.");
    QarDuvEvaluationError::RaiseInContext(text, context);
}

void Min(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "Min";
    // The lambda picks the double version of the overloaded std::fmin and converts to the plain
    // function pointer that ValuateExtremum takes.
    ValuateExtremum(arguments, result, context, operation, [](double a, double b) { return std::fmin(a, b); });
}

void Max(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "Max";
    ValuateExtremum(arguments, result, context, operation, [](double a, double b) { return std::fmax(a, b); });
}

// Interpolation from the first number to the second

void Interpolate(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                 const QarZebEvalContext* context, const QarUnicodeString& operation, double (*weight)(double))
{
    if (QarDuvEvalUnsetError::Generate(arguments, context, operation)) return;
    const QarZebArguments given(arguments);
    const double a = given.Real(1), b = given.Real(2), t = given.Real(3);
    // The weight is not limited to the range from 0 to 1, so the line goes on beyond both ends:
    // from 10 to 20, a linear weight of 1.5 gives 25.
    result->Valuate((b - a) * weight(t) + a);
}

void LinearInterpolation(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                         const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "LinearInterpolation";
    Interpolate(arguments, result, context, operation, [](double t) { return t; });
}

// The curve is level at both ends.
void CubicInterpolation(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                        const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "CubicInterpolation";
    // The slope 6t(1 - t) is 0 at t = 0 and t = 1. At t = 0.25 the weight is 0.15625, so from 10
    // to 20 the result is 11.5625 where the linear one is 12.5.
    Interpolate(arguments, result, context, operation, [](double t) { return t * t * (3 - 2 * t); });
}

// Units

QarIZebMKSUnit_var UnitOf(const QarIZebMKS_var& argument) { return argument->GetMKS(); }

// Refuses lengths, as floor does: their whole part would depend on the unit.
QarZeb::Boolean CheckInt(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                         const QarZebEvalContext* context)
{
    // The evaluator is made for its check alone. A change to the unit rule of floor therefore
    // changes int too.
    return QarMake<QarZebEvaluatorMath>(QarZebEvaluatorMath::Floor)->DoCheckMagnitude(arguments, result, context);
}

QarZeb::Boolean CheckRand(QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    // The handle is null if the result cannot carry a unit, and then there is nothing to set. The
    // same test guards the other checks.
    if (const QarIZebMKS_var number = result) number->SetMKS(QarParmDictionary::RealType->MKS());
    return QarZeb::True;
}

QarZeb::Boolean CheckExtremum(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                              const QarZebEvalContext* context)
{
    QarIZebMKSUnit_var unit;
    // Takes in the whole list, since min and max accept more arguments than the two they declare.
    const bool fits = QarZebFindCommonUnit(*arguments, arguments->Size(), "min/max", unit, context);
    if (const QarIZebMKS_var measured = result) measured->SetMKS(unit);
    return fits;
}

QarZeb::Boolean CheckInterpolation(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                   const QarZebEvalContext* context)
{
    QarIZebMKSUnit_var unit;
    // Only the two ends must agree in their unit. The third argument is the weight, so two lengths
    // and a plain number fit together.
    const bool fits = QarZebFindCommonUnit(*arguments, 2, "Interpolation", unit, context);
    unit->Multiply(UnitOf((*arguments)[3]), unit);
    if (const QarIZebMKS_var measured = result) measured->SetMKS(unit);
    return fits;
}
} // namespace

// The table is static, so the span stays valid as long as the program runs.
std::span<const QarZebOperation> QarZebMathFunctions() { return functions; }

void QarZebAddMathFunctions()
{
    const QarIZebType_var &real = QarParmDictionary::RealType, &integer = QarParmDictionary::IntegerType,
                          &nothing = QarParmDictionary::VoidType;
    const QarZebBuiltinArgument a{"arg1", real}, b{"arg2", real}, c{"arg3", real};
    constexpr auto function = QarIZebSignature::FunctionMode;
    constexpr auto any = AnyQuality;
    constexpr auto repeats = QarZebTrait::RepeatsLast, none = QarZebTrait::NoFlag;
    const QarUnicodeString package = "QarPackageMethodMath";

    QarZebAddBuiltins(package, {{"int", function, {{"v", real}}, integer, Int, PureQuality, none, CheckInt}});
    // Within this loop the name function means the row of the table, not the mode declared above.
    // "round" is added twice, and its two forms differ in their arguments.
    for (const QarZebOperation& function : functions)
        QarZebAddFunction(package, function, QarMake<QarZebEvaluatorMath>(function), PureQuality);
    // Rand is not registered as pure, because two equal calls give different numbers. The entry
    // for SRand stops after its body and leaves the rest at the defaults.
    QarZebAddBuiltins(
        package,
        {{"min", function, {a, b}, real, Min, PureQuality, repeats, CheckExtremum},
         {"max", function, {a, b}, real, Max, PureQuality, repeats, CheckExtremum},
         {"Rand", function, {}, real, Rand, any, none, CheckRand},
         {"SRand", function, {{"seed", integer}}, nothing, SRand},
         {"LinearInterpolation", function, {a, b, c}, real, LinearInterpolation, any, none, CheckInterpolation},
         {"CubicInterpolation", function, {a, b, c}, real, CubicInterpolation, any, none, CheckInterpolation}});
}
