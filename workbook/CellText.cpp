/*
 * Translates between the texts stored in a workbook and those shown, where a UTF-16 unit may be
 * written as a code of seven characters. Decoding and encoding share ReadCode, so that whatever
 * would be taken for a code is itself encoded, and a text survives the way there and back.
 */
#include "CellText.h"

#include "XmlElements.h"

#include <charconv>
#include <cstdio>
#include <optional>

namespace
{
constexpr std::size_t codeLength = 7;

// Of "_x000D_" at this place.
std::optional<char16_t> ReadCode(std::u16string_view text, std::size_t place)
{
    // Near the end this is shorter than a code, which the size check then refuses.
    const std::u16string_view code = text.substr(place, codeLength);
    if (code.size() < codeLength || !code.starts_with(u"_x") || code.back() != '_') return std::nullopt;
    const char digits[] = {char(code[2]), char(code[3]), char(code[4]), char(code[5])};
    unsigned unit = 0;
    const auto read = std::from_chars(digits, std::end(digits), unit, 16);
    // All four digits must be read: "_x00G0_" is ordinary text.
    const bool isCode = read.ec == std::errc() && read.ptr == std::end(digits);
    return isCode ? std::optional(static_cast<char16_t>(unit)) : std::nullopt;
}

std::u16string Code(char16_t unit)
{
    char code[codeLength + 1];
    std::snprintf(code, sizeof code, "_x%04X_", unsigned(unit));
    return std::u16string(code, code + codeLength);
}
} // namespace

QarUnicodeString DecodedText(const std::string& stored)
{
    const QarUnicodeString text{std::string_view(stored)};
    // Most texts have no codes and need no second pass.
    if (stored.find("_x") == stored.npos) return text;
    std::u16string decoded;
    const std::u16string_view units = text.Units();
    for (std::size_t place = 0; place < units.size();) {
        const std::optional<char16_t> unit = ReadCode(units, place);
        decoded += unit.value_or(units[place]);
        // A decoded unit isn't looked at again: "_x005F_x000D_" gives "_" and then the plain
        // "x000D_", so the result is the text "_x000D_".
        place += unit ? codeLength : 1;
    }
    return QarUnicodeString(std::u16string_view(decoded));
}

std::string EncodedText(const QarUnicodeString& text)
{
    std::u16string encoded;
    const std::u16string_view units = text.Units();
    for (std::size_t place = 0; place < units.size(); ++place) {
        const char16_t unit = units[place];
        const bool isUnknownToXml = (unit < ' ' && unit != '\n' && unit != '\r' && unit != '\t') || unit >= 0xFFFE;
        // A text that happens to look like a code gets its underscore encoded, so "_x000D_" is
        // stored as "_x005F_x000D_".
        if (isUnknownToXml || ReadCode(units, place))
            encoded += Code(unit);
        else
            encoded += unit;
    }
    const QarUnicodeString result{std::u16string_view(encoded)};
    return result.CastToCharPtr();
}

QarUnicodeString ReadCellText(pugi::xml_node item)
{
    std::string text;
    for (const pugi::xml_node part : item.children()) {
        if (IsNamed(part, "t")) text += TextOf(part);
        if (IsNamed(part, "r")) text += TextOf(Child(part, "t"));
    }
    // The pieces are joined before decoding, so a code split between two of them is still found.
    // Children with other names add nothing.
    return DecodedText(text);
}
