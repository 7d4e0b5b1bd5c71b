#include "QarPrintable.h"

#include <unicode/uchar.h>
#include <unicode/utf16.h>

namespace
{
constexpr bool IsDirectionMark(UChar32 sign) { return sign == 0x061C || sign == 0x200E || sign == 0x200F; }
// Hyphens at line ends, spaces without width, and joiners.
constexpr bool IsInsideWords(UChar32 sign) { return sign == 0x00AD || (sign >= 0x200B && sign <= 0x200D); }
// A byte that is no UTF-8. Those below are control characters to a terminal.
constexpr bool IsRawLetter(UChar32 sign) { return sign >= 0xDCA0 && sign <= 0xDCFF; }

bool IsRightToLeft(UChar32 sign)
{
    const UCharDirection direction = u_charDirection(sign);
    return direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC;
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
    case U_FORMAT_CHAR:
        return u_hasBinaryProperty(sign, UCHAR_DEFAULT_IGNORABLE_CODE_POINT) && !IsInsideWords(sign);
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
    for (std::size_t next = 0; next < units.size();) {
        const std::size_t first = next;
        UChar32 sign;
        U16_NEXT(units, next, units.size(), sign);
        const bool stays = IsDirectionMark(sign) ? isRightToLeft : IsRawLetter(sign) ? withRawLetters : !Misleads(sign);
        printed += stays ? units.substr(first, next - first) : u"?";
        if (u_isalpha(sign) || sign == u'\n') isRightToLeft = IsRightToLeft(sign);
    }
    return QarUnicodeString(printed);
}
} // namespace

QarUnicodeString QarPrintable(const QarUnicodeString& text) { return Printed(text, false); }
QarUnicodeString QarPrintableOutput(const QarUnicodeString& text) { return Printed(text, true); }
