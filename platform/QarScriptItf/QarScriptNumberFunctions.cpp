/*
 * Calculates the numeric functions of scripts, and offers them in a table with their names and the
 * least and most arguments. The functions rely on these counts and read the first argument unasked
 * where one is required. Arguments outside of a function's range fail with the value that was
 * given.
 */
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptOperators.h"
#include "QarScriptRandom.h"
#include "QarScriptValues.h"

#include <cmath>

namespace
{
using Arguments = std::span<const any>;

template <double (*function)(double)>
any Compute(Arguments arguments)
{
    return QarScriptReal(function(QarScriptToReal(arguments[0])));
}

// What a rounding error keeps from being whole counts as whole: 300mm/100mm is 3.
double WithoutRemains(double value)
{
    int nearest = 0;
    return ReadVariant(*any(value), nearest) == S_OK ? nearest : value;
}

template <double (*cut)(double)>
any Whole(Arguments arguments)
{
    // Remains go before the cut, else Int(0.3 / 0.1) would make 2 of 2.9999999999999996.
    return QarScriptNumber(cut(WithoutRemains(QarScriptToReal(arguments[0]))));
}

// Halves become even.
double Nearest(double value) { return std::nearbyint(WithoutRemains(2 * value) / 2); }

any Round(Arguments arguments)
{
    constexpr double allAreWhole = 0x1p52; // from here on
    const double value = QarScriptToReal(arguments[0]);
    const int digits = arguments.size() < 2 ? 0 : QarScriptToInteger(arguments[1]);
    if (digits < 0) QarScriptError::FailValue(arguments[1], "APositiveNumber");
    const double factor = std::pow(10, digits);
    // From 2^52 on a real has no digits behind the point, so that there is nothing to round. This
    // also covers a factor that is infinite, as for 400 digits: the limit is then 0 and the value
    // stays.
    const bool hasMoreDigits = std::abs(value) < allAreWhole / factor;
    // Nearest doubles first, which makes a half whole: 2.5 becomes 5, then 2.5 again, and goes to
    // the even 2, while 3.5 goes to 4.
    return QarScriptNumber(hasMoreDigits ? Nearest(value * factor) / factor : value);
}

any Random(Arguments arguments)
{
    QarScriptRandom& random = QarScriptRandom::Current();
    // 0 repeats the last number, one below 0 begins a new sequence with it as the seed, and one
    // above 0 or none at all goes on with the sequence.
    const double kind = arguments.empty() ? 1 : QarScriptToReal(arguments[0]);
    if (kind == 0) return random.Last();
    if (kind < 0) random.Begin(kind);
    return random.Next();
}

constexpr QarScriptBuiltin functions[] = {
    {"Abs", 1, 1,
     [](Arguments a) -> any {
         const any value = QarScriptValueOf(a[0]);
         // Calculates 0 - value or 0 + value, so that the type of the result follows the rules of
         // the operators.
         return QarScriptCalculate(QarScriptToReal(value) < 0 ? QarScriptOperator::Subtract : QarScriptOperator::Add, 0,
                                   value);
     }},
    {"Sgn", 1, 1,
     [](Arguments a) -> any {
         const double value = QarScriptToReal(a[0]);
         return (value > 0) - (value < 0);
     }},
    {"Int", 1, 1, &Whole<std::floor>},
    {"Fix", 1, 1, &Whole<std::trunc>},
    {"Round", 1, 2, &Round},

    {"Sqr", 1, 1,
     [](Arguments a) -> any {
         const double value = QarScriptToReal(a[0]);
         if (value < 0) QarScriptError::FailValue(a[0], "APositiveNumber");
         return std::sqrt(value);
     }},
    {"Exp", 1, 1, &Compute<std::exp>},
    {"Log", 1, 1,
     [](Arguments a) -> any {
         const double value = QarScriptToReal(a[0]);
         if (value <= 0) QarScriptError::FailValue(a[0], "ANumberAboveZero");
         return std::log(value);
     }},
    {"Sin", 1, 1, &Compute<std::sin>},
    {"Cos", 1, 1, &Compute<std::cos>},
    {"Tan", 1, 1, &Compute<std::tan>},
    {"Atn", 1, 1, &Compute<std::atan>},

    {"Rnd", 0, 1, &Random},
    {"Randomize", 0, 1,
     [](Arguments a) -> any {
         QarScriptRandom::Current().Begin(a.empty() ? std::random_device()() : QarScriptToReal(a[0]));
         return {};
     }},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptNumberFunctions() { return functions; }
