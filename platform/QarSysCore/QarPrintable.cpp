#include "QarPrintable.h"

#include <unicode/uchar.h>
#include <unicode/uscript.h>
#include <unicode/utf16.h>

namespace
{
constexpr bool IsDirectionMark(UChar32 sign) { return sign == 0x061C || sign == 0x200E || sign == 0x200F; }
// Hyphens at line ends, spaces without width, and joiners.
constexpr bool IsInsideWords(UChar32 sign) { return sign == 0x00AD || (sign >= 0x200B && sign <= 0x200D); }
// A byte that is no UTF-8. Those below are control characters to a terminal.
constexpr bool IsRawLetter(UChar32 sign) { return sign >= 0xDCA0 && sign <= 0xDCFF; }

bool IsInvisible(UChar32 sign) { return u_hasBinaryProperty(sign, UCHAR_DEFAULT_IGNORABLE_CODE_POINT); }
bool IsSelector(UChar32 sign) { return u_hasBinaryProperty(sign, UCHAR_VARIATION_SELECTOR); }

bool IsRightToLeft(UChar32 sign)
{
    const UCharDirection direction = u_charDirection(sign);
    return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
}

UScriptCode ScriptOf(UChar32 sign)
{
    UErrorCode status = U_ZERO_ERROR;
    return uscript_getScript(sign, &status);
}

// Selectors that choose the colours of an emoji, or the form of an ideograph. Digits are emoji only as keys.
bool Selects(UChar32 selector, UChar32 sign, std::u16string_view rest)
{
    constexpr UChar32 inText = 0xFE0E, inColour = 0xFE0F;
    constexpr char16_t key = 0x20E3;
    if (u_hasBinaryProperty(sign, UCHAR_IDEOGRAPHIC)) return true;
    const bool isEmoji = u_hasBinaryProperty(sign, UCHAR_EMOJI) && (sign > 0x7F || rest.starts_with(key));
    return isEmoji && (selector == inText || selector == inColour);
}

// Whether the invisible sign belongs to the one before it. Each can have one: more would hide a text.
bool Follows(UChar32 before, UChar32 sign, std::u16string_view rest)
{
    constexpr UChar32 joiner = 0x200D;
    if (IsInvisible(before)) return IsSelector(before) && sign == joiner; // of emoji
    if (IsInsideWords(sign) || (IsSelector(sign) && Selects(sign, before, rest))) return true;
    const UScriptCode script = ScriptOf(sign); // such as Hangul, whose syllables can have empty places
    return script > USCRIPT_INHERITED && script == ScriptOf(before);
}

bool Misleads(UChar32 sign)
{
    switch (u_charType(sign)) {
    case U_CONTROL_CHAR:
        return sign != u'\t' && sign != u'\n';
    case U_LINE_SEPARATOR:
    case U_PARAGRAPH_SEPARATOR:
    case U_SURROGATE: // half a character, or a byte
        return true;
    default:
        return false;
    }
}

QarUnicodeString Printed(const QarUnicodeString& text, bool withRawLetters)
{
    const std::u16string_view units = text.Units();
    std::u16string printed;
    printed.reserve(units.size());
    bool isRightToLeft = false; // by the last letter; elsewhere a mark could turn "5 - 3" into "3 - 5"
    UChar32 sign = u'\n';
    for (std::size_t next = 0; next < units.size();) {
        const std::size_t first = next;
        const UChar32 before = sign;
        U16_NEXT(units, next, units.size(), sign);
        const bool stays = IsDirectionMark(sign) ? isRightToLeft && !IsInvisible(before)
                           : IsRawLetter(sign)   ? withRawLetters
                           : IsInvisible(sign)   ? Follows(before, sign, units.substr(next))
                                                 : !Misleads(sign);
        printed += stays ? units.substr(first, next - first) : u"?";
        if (u_isalpha(sign) || sign == u'\n') isRightToLeft = IsRightToLeft(sign);
    }
    return QarUnicodeString(printed);
}
} // namespace

QarUnicodeString QarPrintable(const QarUnicodeString& text) { return Printed(text, false); }
QarUnicodeString QarPrintableOutput(const QarUnicodeString& text) { return Printed(text, true); }
