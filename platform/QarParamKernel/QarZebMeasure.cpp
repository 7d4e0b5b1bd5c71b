/*
 * Splits a typed quantity into its number and the text behind it, which may be any text: whether
 * it names a unit is left to the caller.
 */
#include "QarZebMeasure.h"

#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIsUtf8.h"

#include <charconv>

namespace
{
bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

// std::from_chars takes more: a second sign, and words such as "inf".
bool BeginsNumber(std::string_view text) { return !text.empty() && (QarIsDigit(text.front()) || text.front() == '.'); }
} // namespace

std::optional<QarZebMeasure> QarZebMeasure::Read(const QarUnicodeString& text)
{
    std::string_view rest = QarBytesOf(text);
    const bool isAscii = rest.size() == text.Units().size(); // as nearly every value
    const QarUnicodeString usual = isAscii ? text : QarWithUsualSpaces(text);
    // The view has to move to the converted text, which lives until the end of the method.
    if (!isAscii) rest = QarBytesOf(usual);
    while (!rest.empty() && IsBlank(rest.front())) rest.remove_prefix(1);
    while (!rest.empty() && IsBlank(rest.back())) rest.remove_suffix(1);

    const bool isNegative = rest.starts_with('-');
    if (isNegative || rest.starts_with('+')) rest.remove_prefix(1);
    // The sign is gone by now, so "+-5" ends here, while from_chars would read -5 from the rest.
    if (!BeginsNumber(rest)) return std::nullopt;
    double number = 0;
    const auto [end, error] = std::from_chars(rest.data(), rest.data() + rest.size(), number);
    // A number out of range, such as "1e999", gives no measure either.
    if (error != std::errc()) return std::nullopt;

    // For "-12.5 mm" this leaves " mm", and the result is -12.5 with the symbol "mm".
    rest.remove_prefix(end - rest.data());
    while (!rest.empty() && IsBlank(rest.front())) rest.remove_prefix(1);
    return QarZebMeasure{isNegative ? -number : number, QarUnicodeString(rest)};
}
