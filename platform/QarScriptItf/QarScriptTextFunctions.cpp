#include "QarAscii.h"
#include "QarFindText.h"
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

#include <algorithm>

namespace
{
using Arguments = std::span<const any>;

// Positions and counts come from scripts: whatever lies outside the text is left out.
any Part(std::u16string_view text, int position, int count)
{
    const std::size_t first = std::max(position, 1) - 1;
    return QarUnicodeString(text.substr(std::min(first, text.size()), std::max(count, 0)));
}
int Length(std::u16string_view text) { return static_cast<int>(text.size()); }

constexpr QarScriptBuiltin functions[] = {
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
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptTextFunctions() { return functions; }
