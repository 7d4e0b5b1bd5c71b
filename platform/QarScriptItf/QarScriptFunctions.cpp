#include "QarScriptFunctions.h"

#include "QarAscii.h"
#include "QarFindText.h"
#include "QarMessageBoxes.h"
#include "QarScriptError.h"
#include "QarScriptOperators.h"
#include "QarScriptValues.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace
{
using Arguments = std::span<const any>;

// Positions and counts come from scripts: whatever lies outside the text is left out.
any Part(std::u16string_view text, int position, int count)
{
    const std::size_t first = std::max(position, 1) - 1;
    return QarUnicodeString(text.substr(std::min(first, text.size()), std::max(count, 0)));
}
// Downwards. What a rounding error keeps from being whole counts as whole: 300mm/100mm is 3.
any Int(Arguments arguments)
{
    const any number = QarScriptToReal(arguments[0]);
    int nearest = 0;
    return ReadVariant(*number, nearest) == S_OK ? any(nearest) : QarScriptNumber(std::floor(number->dblVal));
}

int Length(std::u16string_view text) { return static_cast<int>(text.size()); }

constexpr QarScriptBuiltin Functions[] = {
    // Conversions
    {"CStr", 1, 1, [](Arguments a) -> any { return QarScriptToText(a[0]); }},
    {"CDbl", 1, 1, [](Arguments a) -> any { return QarScriptToReal(a[0]); }},
    {"CLng", 1, 1, [](Arguments a) -> any { return QarScriptToInteger(a[0]); }},
    {"CBool", 1, 1, [](Arguments a) -> any { return QarScriptIsTrue(a[0]); }},

    // Numbers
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

    // Texts
    {"Len", 1, 1, [](Arguments a) -> any { return Length(QarScriptUnits(a[0])); }},
    {"Left", 2, 2, [](Arguments a) { return Part(QarScriptUnits(a[0]), 1, QarScriptToInteger(a[1])); }},
    {"Right", 2, 2,
     [](Arguments a) {
         const QarScriptUnits text(a[0]);
         const int length = Length(text), count = std::clamp(QarScriptToInteger(a[1]), 0, length);
         return Part(text, length - count + 1, count);
     }},
    {"Mid", 2, 3,
     [](Arguments a) {
         const QarScriptUnits text(a[0]);
         return Part(text, QarScriptToInteger(a[1]), a.size() < 3 ? Length(text) : QarScriptToInteger(a[2]));
     }},
    // The position from which to search may stand first.
    {"InStr", 2, 3,
     [](Arguments a) -> any {
         const int first = a.size() < 3 ? 1 : std::max(QarScriptToInteger(a[0]), 1);
         const QarScriptUnits text(a[a.size() - 2]), sought(a.back());
         return first > Length(text) ? 0 : static_cast<int>(QarFindText(text, sought, first - 1) + 1);
     }},
    {"UCase", 1, 1,
     [](Arguments a) -> any {
         QarUnicodeString text = QarScriptToText(a[0]);
         text.ToUpper();
         return text;
     }},
    {"LCase", 1, 1,
     [](Arguments a) -> any {
         QarUnicodeString text = QarScriptToText(a[0]);
         text.ToLower();
         return text;
     }},
    {"Trim", 1, 1, [](Arguments a) -> any { return QarScriptToText(a[0]).Strip(1, u' '); }},
    {"Chr", 1, 1,
     [](Arguments a) -> any {
         const int code = QarScriptToInteger(a[0]);
         if (code < 1 || code > 127) QarScriptError::Fail("Overflow");
         return QarUnicodeString(std::u16string(1, static_cast<char16_t>(code)));
     }},

    {"MsgBox", 1, 1,
     [](Arguments a) -> any {
         QarShowInformation(QarScriptToText(a[0]), "", "Information");
         return {};
     }},
};

constexpr std::pair<const char*, const char*> texts[] = {
    {"vbcr", "\r"},  {"vblf", "\n"},       {"vbcrlf", "\r\n"},      {"vbnewline", "\r\n"},
    {"vbtab", "\t"}, {"vbformfeed", "\f"}, {"vbverticaltab", "\v"}, {"vbnullstring", ""},
};
} // namespace

const char* QarFindScriptText(const QarUnicodeString& name)
{
    const auto* found = std::ranges::find_if(texts, [&](const auto& text) { return name == text.first; });
    return found == std::end(texts) ? nullptr : found->second;
}

const QarScriptBuiltin* QarFindScriptBuiltin(const QarUnicodeString& name)
{
    const auto isNamed = [&](const QarScriptBuiltin& function) {
        return std::ranges::equal(name.Units(), std::string_view(function.name), {}, {}, &QarSmallLetter);
    };
    const auto* found = std::ranges::find_if(Functions, isNamed);
    return found == std::end(Functions) ? nullptr : found;
}

std::vector<QarUnicodeString> QarScriptBuiltinNames()
{
    std::vector<QarUnicodeString> names;
    for (const QarScriptBuiltin& function : Functions) names.emplace_back(function.name);
    return names;
}
