#include "QarZebEvaluatorMath.h"

#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarIZebMKS.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebBuiltins.h"
#include "QarZebGlobalFunctions.h"
#include "QarZebRaiseExc.h"
#include "QarZebUnitErrors.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>

// Numbers

namespace
{
// Rounding errors must not show: the cosine of a right angle is 0.
double SnapToZero(double x) { return std::abs(x) > 1e-7 ? x : 0; }

double SnapToInteger(double x)
{
    const double nearest = std::round(x);
    return QarZebValueServices::AbsoluteCompare(x, nearest, 1e-8) ? nearest : x;
}

// Halves go away from zero, also those that a rounding error made smaller.
double RoundOff(double x) { return std::round(x + std::copysign(1e-8, x)); }

double RoundOff(double x, int decimals)
{
    const double scale = std::pow(10.0, decimals), scaled = x * scale;
    return std::isfinite(scaled) ? RoundOff(scaled) / scale : x;
}

bool IsSine(double x) { return !(std::abs(x) > 1); }

std::optional<double> ValueIf(bool isDefined, double value) { return isDefined ? std::optional(value) : std::nullopt; }

std::optional<double> Tangent(double x) { return ValueIf(SnapToZero(std::cos(x)) != 0, std::tan(SnapToZero(x))); }

std::optional<double> Remainder(double x, double n)
{
    const double divisor = std::trunc(n), remainder = std::fmod(std::trunc(SnapToInteger(x)), divisor);
    return ValueIf(divisor != 0, remainder + 0.0); // an integer has no -0
}

struct Computation {
    std::optional<double> (*run)(double x, double n); // nothing where the function isn't defined
    QarZebPlainOperation plainly;
};

template <auto Compute>
std::optional<double> Run(double x, double n)
{
    if constexpr (requires { Compute(x); })
        return Compute(x);
    else
        return Compute(x, n);
}
template <auto Compute>
constexpr Computation OnNumbers = {&Run<Compute>, [](double x, double n) {
                                       return Run<Compute>(x, n).value_or(std::numeric_limits<double>::quiet_NaN());
                                   }};
} // namespace

struct QarZebEvaluatorMath::Function {
    Id id;
    const char* name;
    const QarIZebType_var* arguments[3];
    const QarIZebType_var* result;
    Computation compute;
    // Type whose unit the first argument must have; the result has that of its own type. Null: any, which it keeps.
    const QarIZebType_var* unit = &QarParmDictionary::RealType;
};

static constexpr const QarIZebType_var *real = &QarParmDictionary::RealType, *angle = &QarParmDictionary::AngleType,
                                       *integer = &QarParmDictionary::IntegerType,
                                       *boolean = &QarParmDictionary::BooleanType,
                                       *text = &QarParmDictionary::StringType, *any = nullptr;

// In order of registration.
constinit const QarZebEvaluatorMath::Function QarZebEvaluatorMath::functions_[] = {
    {Cos, "cos", {real}, real, OnNumbers<[](double x) { return SnapToZero(std::cos(x)); }>, angle},
    {Tan, "tan", {real}, real, OnNumbers<Tangent>, angle},
    {Sin, "sin", {real}, real, OnNumbers<[](double x) { return SnapToZero(std::sin(x)); }>, angle},
    {Sqrt, "sqrt", {real}, real, OnNumbers<[](double x) { return ValueIf(!(x < 0), std::sqrt(x)); }>},
    {Asin, "asin", {real}, angle, OnNumbers<[](double x) { return ValueIf(IsSine(x), std::asin(SnapToZero(x))); }>},
    {Acos, "acos", {real}, angle, OnNumbers<[](double x) { return ValueIf(IsSine(x), std::acos(SnapToZero(x))); }>},
    {Atan, "atan", {real}, angle, OnNumbers<[](double x) { return std::atan(SnapToZero(x)); }>},
    {Sinh, "sinh", {real}, real, OnNumbers<[](double x) { return std::sinh(SnapToZero(x)); }>},
    {Cosh, "cosh", {real}, real, OnNumbers<[](double x) { return std::cosh(SnapToZero(x)); }>},
    {Tanh, "tanh", {real}, real, OnNumbers<[](double x) { return std::tanh(SnapToZero(x)); }>},
    {Asinh, "asinh", {real}, real, OnNumbers<[](double x) { return std::asinh(x); }>},
    {Acosh, "acosh", {real}, real, OnNumbers<[](double x) { return std::acosh(x); }>},
    {Atanh, "atanh", {real}, real, OnNumbers<[](double x) { return std::atanh(x); }>},
    {Log, "log", {real}, real, OnNumbers<[](double x) { return ValueIf(!(x < 0), std::log10(x)); }>},
    {Ln, "ln", {real}, real, OnNumbers<[](double x) { return ValueIf(!(x < 0), std::log(x)); }>},
    {Exp, "exp", {real}, real, OnNumbers<[](double x) { return std::exp(SnapToZero(x)); }>},
    {Abs, "abs", {real}, real, OnNumbers<[](double x) { return std::abs(x); }>, any},
    {Not, "not", {boolean}, boolean, OnNumbers<[](double x) { return x ? 0.0 : 1.0; }>, any},
    {Ceil, "ceil", {real}, real, OnNumbers<[](double x) { return std::ceil(SnapToInteger(x)); }>},
    {Floor, "floor", {real}, real, OnNumbers<[](double x) { return std::floor(SnapToInteger(x)); }>},
    {Round, "round", {real}, real, OnNumbers<[](double x) { return RoundOff(x); }>},
    {RoundInUnit, "round", {real, text, integer}, real, {}, any},
    {Mod, "mod", {real, integer}, real, OnNumbers<Remainder>},
};

QarZebEvaluatorMath::QarZebEvaluatorMath(Id id)
    : QarZebEvaluator("QarZebEvaluatorMath"), function_(std::ranges::find(functions_, id, &Function::id))
{
    if (function_ == std::end(functions_)) function_ = nullptr;
}

void QarZebEvaluatorMath::AddFunctions(const char* package)
{
    for (const Function& function : functions_) {
        std::vector<QarZebBuiltinArgument> arguments;
        for (const QarIZebType_var* type : function.arguments)
            if (type) arguments.push_back({"", *type});
        QarZebAddBuiltins(package, {{function.name, NULL_var, arguments, *function.result,
                                     QarMake<QarZebEvaluatorMath>(function.id), PureQuality}});
    }
}

// Evaluation

namespace
{
QarUnicodeString Message(const char* key, std::initializer_list<QarUnicodeString> parameters = {})
{
    return QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, key, parameters);
}

// The unit is empty for the one in which the number is stored.
void RoundTo(int decimals, const QarUnicodeString& symbol, double x, const QarIZebParm_var& result,
             const QarZebEvalContext* context)
{
    if (decimals < 0) return QarDuvEvaluationError::RaiseInContext(Message("nbDecError"), context);
    if (!symbol.GetLengthInChar()) return result->Valuate(RoundOff(x, decimals));
    const QarIZebUnit_var unit = QarZebGlobalFunctions::GetParmDictionary()->FindUnit(symbol);
    if (!unit) return QarDuvEvaluationError::RaiseInContext(Message("NotMagnitude", {symbol}), context);
    result->Valuate(unit->ConvertToMKS(RoundOff(unit->ConvertFromMKS(x), decimals)));
}
} // namespace

void QarZebEvaluatorMath::Do(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                             const QarZebEvalContext* context) const
{
    if (!context) return;
    if (!function_) QarZebRaiseExc::RaiseAssertFailed();
    if (QarDuvEvalUnsetError::Generate(arguments, context, function_->name)) return;
    const auto value = [&](int i) { return QarIZebParm_var((*arguments)[i])->Value(); };
    if (function_->id == RoundInUnit)
        return RoundTo(value(3)->AsInteger(), value(2)->Show(), value(1)->AsReal(), result, context);

    const double x = value(1)->AsReal(), n = value(arguments->Size())->AsReal();
    const std::optional<double> computed = function_->compute.run(x, n);
    if (computed && function_->id == Not) return result->Valuate(QarZeb::Boolean(*computed != 0));
    if (computed) return result->Valuate(*computed);
    if (function_->id == Tan) {
        result->Valuate(std::copysign(1e9, std::sin(x)));
        return QarDuvEvaluationError::RaiseInContext(Message("DividedBy0"), context);
    }
    QarDuvEvaluationError::RaiseInContext(
        function_->id == Mod ? Message("DividedBy0") : Message("OutOfBounds") + function_->name, context);
}

QarZebPlainOperation QarZebEvaluatorMath::PlainOperation() const
{
    return function_ ? function_->compute.plainly : nullptr;
}

// Units

namespace
{
// What the unit of that name measures. Null for none, and for a name that isn't known before the evaluation.
QarIZebMKSUnit_var MeasuredBy(const QarIZebParm_var& name)
{
    const QarIZebInst_var symbol = name->Value();
    const QarIZebUnit_var unit =
        symbol ? QarZebGlobalFunctions::GetParmDictionary()->FindUnit(symbol->AsString()) : QarIZebUnit_var();
    return unit ? unit->Magnitude()->MKS() : QarIZebMKSUnit_var();
}
} // namespace

QarZeb::Boolean QarZebEvaluatorMath::DoCheckMagnitude(QarListValQarBaseUnknown_var* arguments,
                                                      const QarIZebParm_var& result, const QarZebEvalContext*)
{
    if (!function_) return QarZeb::True;
    const QarIZebMKSUnit_var given = QarIZebMKS_var((*arguments)[1])->GetMKS();
    QarIZebMKSUnit_var accepted = function_->unit ? (*function_->unit)->MKS() : given;
    if (function_->id == RoundInUnit)
        if (const QarIZebMKSUnit_var named = MeasuredBy((*arguments)[2])) accepted = named;
    QarIZebMKSUnit_var unit = function_->unit ? (*function_->result)->MKS() : given;
    const bool fits = function_->id == Sqrt ? given->Power(-2, unit) : given->IsCompatible(accepted);
    if (!fits) {
        QarZebAssignMKS error(given->Name(), accepted->Name(), "");
        QarDuvErrorManager::Instance()->ErrorThrow(&error);
        return QarZeb::False;
    }
    if (const QarIZebMKS_var measured = result) measured->SetMKS(unit);
    return QarZeb::True;
}
