/*
 * Splits a number format from the front: apart from "General", the first sign decides the kind,
 * and the view moves past what was taken. The format 0.0" cm" gives the signs 0, . and 0, then the
 * text " cm".
 */
#include "FormatPieces.h"

namespace
{
constexpr std::string_view general = "General";

std::string_view Take(std::size_t length, std::string_view& format)
{
    // substr stops at the end, so a missing end mark, for which find answers npos, takes all the
    // rest.
    const std::string_view taken = format.substr(0, length);
    format.remove_prefix(taken.size());
    return taken;
}

// Takes the first character away from the format. One beyond ASCII has several bytes.
std::string_view TakeSign(std::string_view& format)
{
    // Further bytes of a UTF-8 character have the form 10xxxxxx.
    const auto isFurther = [](char byte) { return (byte & 0xC0) == 0x80; };
    std::size_t length = 1;
    while (length < format.size() && isFurther(format[length])) ++length;
    return Take(length, format);
}

std::string_view TakeUntil(char end, std::string_view& format)
{
    const std::string_view taken = Take(format.find(end), format);
    Take(1, format);
    return taken;
}
} // namespace

FormatPiece TakeFormatPiece(std::string_view& format)
{
    if (format.starts_with(general)) return {FormatPiece::Sign, Take(general.size(), format)};
    // Needs a format that isn't empty, since front() reads the first byte.
    const std::string_view sign = TakeSign(format);
    switch (sign.front()) {
    case '"':
        return {FormatPiece::Text, TakeUntil('"', format)};
    case '\\':
        return {FormatPiece::Text, TakeSign(format)};
    case '_':
    case '*':
        return {FormatPiece::Gap, TakeSign(format)};
    case '[':
        return {FormatPiece::Bracket, TakeUntil(']', format)};
    default:
        return {FormatPiece::Sign, sign};
    }
}
