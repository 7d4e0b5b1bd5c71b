#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

// Functions that convert a value, or ask what it is.
namespace
{
using Arguments = std::span<const any>;

constexpr QarScriptBuiltin functions[] = {
    {"CStr", 1, 1, [](Arguments a) -> any { return QarScriptToText(a[0]); }},
    {"CDbl", 1, 1, [](Arguments a) -> any { return QarScriptToReal(a[0]); }},
    {"CLng", 1, 1, [](Arguments a) -> any { return QarScriptToInteger(a[0]); }},
    {"CBool", 1, 1, [](Arguments a) -> any { return QarScriptIsTrue(a[0]); }},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptConversions() { return functions; }
