#include "QarDuvEvaluationError.h"
#include "QarIZebInst.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarRandom.h"
#include "QarZebBuiltins.h"
#include "QarZebEvaluatorMath.h"
#include "QarZebOperatorUnits.h"
#include "QarZebValueServices.h"

#include <cmath>
#include <optional>

namespace
{
double Number(const QarListValQarBaseUnknown_var& arguments, int i)
{
    return QarIZebParm_var(arguments[i])->Value()->AsReal();
}

// Integers

void Int(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "int";
    if (QarDuvEvalUnsetError::Generate(arguments, context, operation)) return;
    const double x = Number(*arguments, 1), nearest = std::round(x);
    constexpr double greatest = 2147483647;
    const bool fits = std::abs(x) <= greatest; // no number doesn't either
    if (!fits)
        return QarDuvEvaluationError::RaiseInContext(QarDuvEvaluationError::QarJuxEvaluationErrors_CatalogName,
                                                     "IntegerOverflowError", {}, context);
    const bool isInteger = QarZebValueServices::AbsoluteCompare(x, nearest, 1e-12);
    result->Valuate(static_cast<int>(isInteger ? nearest : x));
}

// Random numbers

void Rand(QarListValQarBaseUnknown_var*, const QarIZebParm_var& result, const QarZebEvalContext*)
{
    result->Valuate(QarRand() / 32767.0);
}

void SRand(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var&, const QarZebEvalContext*)
{
    const QarIZebParm_var seed = (*arguments)[1];
    if (!seed->IsSet()) return;
    QarSRand(static_cast<unsigned>(seed->Value()->AsInteger()));
    QarRand(); // the first number after a seed resembles it
}

// The smallest and the greatest

void ValuateExtremum(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                     const QarZebEvalContext* context, const QarUnicodeString& operation,
                     double (*choose)(double, double))
{
    const bool isTold = QarDuvEvalUnsetError::Generate(arguments, context, operation);
    std::optional<double> chosen;
    for (const QarIZebParm_var argument : *arguments) {
        if (!argument || !argument->IsSet()) continue;
        const double x = argument->Value()->AsReal();
        chosen = chosen ? choose(*chosen, x) : x;
    }
    if (chosen) return result->Valuate(*chosen);
    if (isTold) return;
    const QarUnicodeString text = QarMsgCatalog::BuildMessage(
        QarDuvEvaluationError::QarDuvEvaluationErrorsVelora_CatalogName, "ResultOfOperationIsUnset", &operation, 1,
        "The result of the operation " + operation + " is unset. Please check the operation.");
    QarDuvEvaluationError::RaiseInContext(text, context);
}

void Min(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "Min";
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
    const double a = Number(*arguments, 1), b = Number(*arguments, 2), t = Number(*arguments, 3);
    result->Valuate((b - a) * weight(t) + a);
}

void LinearInterpolation(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                         const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "LinearInterpolation";
    Interpolate(arguments, result, context, operation, [](double t) { return t; });
}

// Level at both ends.
void CubicInterpolation(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                        const QarZebEvalContext* context)
{
    static const QarUnicodeString operation = "CubicInterpolation";
    Interpolate(arguments, result, context, operation, [](double t) { return t * t * (3 - 2 * t); });
}

// Units

QarIZebMKSUnit_var UnitOf(const QarIZebMKS_var& argument) { return argument->GetMKS(); }

// As floor: the whole part of a length would depend on its unit.
QarZeb::Boolean CheckInt(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                         const QarZebEvalContext* context)
{
    return QarMake<QarZebEvaluatorMath>(QarZebEvaluatorMath::Floor)->DoCheckMagnitude(arguments, result, context);
}

QarZeb::Boolean CheckExtremum(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                              const QarZebEvalContext*)
{
    QarIZebMKSUnit_var unit;
    const bool fits = QarZebFindCommonUnit(*arguments, arguments->Size(), "min/max", unit);
    if (const QarIZebMKS_var measured = result) measured->SetMKS(unit);
    return fits;
}

QarZeb::Boolean CheckInterpolation(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                   const QarZebEvalContext*)
{
    QarIZebMKSUnit_var unit;
    const bool fits = QarZebFindCommonUnit(*arguments, 2, "Interpolation", unit);
    unit->Multiply(UnitOf((*arguments)[3]), unit);
    if (const QarIZebMKS_var measured = result) measured->SetMKS(unit);
    return fits;
}
} // namespace

void QarZebAddMathFunctions()
{
    const QarIZebType_var &real = QarParmDictionary::RealType, &integer = QarParmDictionary::IntegerType,
                          &nothing = QarParmDictionary::VoidType;
    const QarZebBuiltinArgument a{"arg1", real}, b{"arg2", real}, c{"arg3", real};
    constexpr auto function = QarIZebSignature::FunctionMode;
    constexpr auto any = AnyQuality;
    constexpr auto repeats = QarZebNativeBuiltin::RepeatsLast, none = QarZebNativeBuiltin::NoFlag;
    constexpr const char* package = "QarPackageMethodMath";

    QarZebAddBuiltins(package, {{"int", function, {{"v", real}}, integer, Int, PureQuality, none, CheckInt}});
    QarZebEvaluatorMath::AddFunctions(package);
    QarZebAddBuiltins(
        package,
        {{"min", function, {a, b}, real, Min, PureQuality, repeats, CheckExtremum},
         {"max", function, {a, b}, real, Max, PureQuality, repeats, CheckExtremum},
         {"Rand", function, {}, real, Rand},
         {"SRand", function, {{"seed", integer}}, nothing, SRand},
         {"LinearInterpolation", function, {a, b, c}, real, LinearInterpolation, any, none, CheckInterpolation},
         {"CubicInterpolation", function, {a, b, c}, real, CubicInterpolation, any, none, CheckInterpolation}});
}
