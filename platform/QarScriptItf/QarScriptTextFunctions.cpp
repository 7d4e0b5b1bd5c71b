/*
 * Provides script functions on single texts as a table of names, least and most numbers of
 * arguments, and code. The entries read their arguments as UTF-16 units, cut or change them, and
 * return a new value. They use the required arguments without a check, so the caller has to keep
 * to the numbers in the table.
 */
#include "QarScriptError.h"
#include "QarScriptFunctions.h"
#include "QarScriptValues.h"

#include <algorithm>

// Functions that take texts apart, change their characters, or make some.
namespace
{
using Arguments = std::span<const any>;
using Units = std::u16string_view;

// Positions and counts come from scripts: whatever lies outside the text is left out.
any Part(Units text, int position, int count)
{
    // Positions count from 1. `substr` throws when it starts behind the end, and a negative count
    // would turn into a huge one, hence the limits. From "abc", position 2 and count 5 give "bc",
    // and position 9 gives an empty text.
    const std::size_t first = std::max(position, 1) - 1;
    return QarScriptTextOf(text.substr(std::min(first, text.size()), std::max(count, 0)));
}
int Length(Units text) { return static_cast<int>(text.size()); }

Units WithoutBlanksBefore(Units text) { return text.substr(std::min(text.find_first_not_of(u' '), text.size())); }
// For a text of blanks only, `npos + 1` wraps to 0, which leaves nothing.
Units WithoutBlanksBehind(Units text) { return text.substr(0, text.find_last_not_of(u' ') + 1); }

any Repeated(char16_t character, int count)
{
    const unsigned length = std::max(count, 0);
    const BSTR text = SysAllocStringLen(nullptr, length); // refuses what is too long
    // Without a source, the allocation leaves the characters unset.
    std::fill_n(text, length, character);
    return any::Own({VT_BSTR, {.bstrVal = text}});
}

char16_t FirstCharacter(const any& value)
{
    const QarScriptUnits text(value);
    // `front` must not be called on an empty text.
    if (Length(text) == 0) QarScriptError::FailValue(value, "ACharacter");
    return Units(text).front();
}
// Widened from an unsigned unit, so codes from 32768 on stay positive.
any CodeOfFirst(Arguments a) { return int{FirstCharacter(a[0])}; }

// From 128 to 159, code pages differ.
char16_t CharacterOf(int code)
{
    // In these ranges the code is also the Unicode number. 0 is refused too.
    const bool isKnown = (code >= 1 && code <= 127) || (code >= 160 && code <= 255);
    if (!isKnown) QarScriptError::Fail("Overflow");
    return static_cast<char16_t>(code);
}

// Others count codes from 32768 on as negative ones.
char16_t UnicodeCharacterOf(int code)
{
    if (code < -0x8000 || code == 0 || code > 0xFFFF) QarScriptError::Fail("Overflow");
    // Negative codes wrap by 65536: -1 becomes 65535.
    return static_cast<char16_t>(code);
}

constexpr QarScriptBuiltin functions[] = {
    {"Len", 1, 1, [](Arguments a) -> any { return Length(QarScriptUnits(a[0])); }},
    {"Left", 2, 2, [](Arguments a) { return Part(QarScriptUnits(a[0]), 1, QarScriptToInteger(a[1])); }},
    {"Right", 2, 2,
     [](Arguments a) {
         const QarScriptUnits text(a[0]);
         // The limits keep the position within 1 and `length + 1`. For "abcde" and 2, it is 4,
         // which gives "de".
         const int length = Length(text), count = std::clamp(QarScriptToInteger(a[1]), 0, length);
         return Part(text, length - count + 1, count);
     }},
    {"Mid", 2, 3,
     [](Arguments a) {
         const QarScriptUnits text(a[0]);
         // Without a count, the whole length is enough to reach the end from any position.
         return Part(text, QarScriptToInteger(a[1]), QarScriptOptional(a, 2, Length(text)));
     }},
    {"StrReverse", 1, 1,
     [](Arguments a) {
         const QarScriptUnits text(a[0]);
         any reversed = QarScriptTextOf(text);
         std::reverse(reversed->bstrVal, reversed->bstrVal + Length(text));
         return reversed;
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
    {"Trim", 1, 1,
     [](Arguments a) { return QarScriptTextOf(WithoutBlanksBefore(WithoutBlanksBehind(QarScriptUnits(a[0])))); }},
    {"LTrim", 1, 1, [](Arguments a) { return QarScriptTextOf(WithoutBlanksBefore(QarScriptUnits(a[0]))); }},
    {"RTrim", 1, 1, [](Arguments a) { return QarScriptTextOf(WithoutBlanksBehind(QarScriptUnits(a[0]))); }},
    {"Space", 1, 1, [](Arguments a) { return Repeated(u' ', QarScriptToInteger(a[0])); }},
    // Of the first character of a text, or of the one with that code.
    {"String", 2, 2,
     [](Arguments a) {
         const any character = QarScriptValueOf(a[1]);
         // The type decides, not the content: "5" is repeated as that character, while the number
         // 65 gives "A".
         const bool isText = character->vt == VT_BSTR;
         return Repeated(isText ? FirstCharacter(character) : CharacterOf(QarScriptToInteger(character)),
                         QarScriptToInteger(a[0]));
     }},
    {"Asc", 1, 1, CodeOfFirst},
    {"AscW", 1, 1, CodeOfFirst},
    {"Chr", 1, 1, [](Arguments a) { return Repeated(CharacterOf(QarScriptToInteger(a[0])), 1); }},
    {"ChrW", 1, 1, [](Arguments a) { return Repeated(UnicodeCharacterOf(QarScriptToInteger(a[0])), 1); }},
};
} // namespace

std::span<const QarScriptBuiltin> QarScriptTextFunctions() { return functions; }
