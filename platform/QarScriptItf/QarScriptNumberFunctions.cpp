#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptOperators.h"
#include "QarScriptValues.h"

#include <cmath>

namespace
{
using Arguments = std::span<const any>;

// Downwards. What a rounding error keeps from being whole counts as whole: 300mm/100mm is 3.
any Int(Arguments arguments)
{
    const any number = QarScriptToReal(arguments[0]);
    int nearest = 0;
    return ReadVariant(*number, nearest) == S_OK ? any(nearest) : QarScriptNumber(std::floor(number->dblVal));
}

constexpr QarScriptBuiltin functions[] = {
    {"Abs", 1, 1,
     [](Arguments a) -> any {
         const any value = QarScriptValueOf(a[0]);
         return QarScriptCalculate(QarScriptToReal(value) < 0 ? QarScriptOperator::Subtract : QarScriptOperator::Add, 0,
                                   value);
     }},
    {"Int", 1, 1, &Int},
    {"Sqr", 1, 1,
     [](Arguments a) -> any {
         const double value = QarScriptToReal(a[0]);
         if (value < 0) QarScriptError::FailValue(a[0], "APositiveNumber");
         return std::sqrt(value);
     }},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptNumberFunctions() { return functions; }
