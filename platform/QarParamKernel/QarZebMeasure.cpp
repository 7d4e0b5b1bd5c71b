#include "QarZebMeasure.h"

#include "QarAscii.h"

#include <charconv>

namespace
{
bool IsBlank(char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; }

std::size_t SkipDigits(std::string_view text, std::size_t i)
{
    while (i < text.size() && QarIsDigit(text[i])) ++i;
    return i;
}

// Where the exponent at `i` ends. "e" alone is one, too.
std::size_t SkipExponent(std::string_view text, std::size_t i)
{
    if (i == text.size() || (text[i] != 'e' && text[i] != 'E')) return i;
    const std::size_t sign = ++i < text.size() && (text[i] == '+' || text[i] == '-');
    const std::size_t end = SkipDigits(text, i + sign);
    return end > i + sign ? end : i;
}

// Length of the number without sign at the start of the text; 0 when there is none.
std::size_t NumberLength(std::string_view text)
{
    const std::size_t whole = SkipDigits(text, 0);
    std::size_t end = whole;
    if (end < text.size() && text[end] == '.') end = SkipDigits(text, end + 1);
    const bool hasDigit = whole > 0 || end > 1;
    return hasDigit ? SkipExponent(text, end) : 0;
}
} // namespace

std::optional<QarZebMeasure> QarZebMeasure::Read(const QarUnicodeString& text)
{
    const QarString bytes(text);
    std::string_view rest = bytes.CastToCharPtr();
    while (!rest.empty() && IsBlank(rest.front())) rest.remove_prefix(1);
    while (!rest.empty() && IsBlank(rest.back())) rest.remove_suffix(1);

    const bool isNegative = rest.starts_with('-');
    if (isNegative || rest.starts_with('+')) rest.remove_prefix(1);
    const std::size_t length = NumberLength(rest);
    if (length == 0) return std::nullopt;
    double number = 0;
    if (std::from_chars(rest.data(), rest.data() + length, number).ec != std::errc()) return std::nullopt;

    rest.remove_prefix(length);
    while (!rest.empty() && IsBlank(rest.front())) rest.remove_prefix(1);
    return QarZebMeasure{isNegative ? -number : number, QarUnicodeString(rest)};
}
