#pragma once

#include "QarLineEnds.h"

// Copied text, as from a web page, often has spaces at which no line may end. People see no difference, so these
// separate words and numbers like any other space. Only names and texts in quotes keep them.

// Also the mark with which some editors begin a file.
constexpr bool QarIsNoBreakSpace(char16_t sign)
{
    constexpr char16_t first = u'\u00A0'; // most signs come before it, and are told by one comparison
    return sign >= first && (sign == first || sign == u'\u2007' || sign == u'\u202F' || sign == u'\uFEFF');
}
constexpr bool QarIsBlank(char16_t sign) { return sign == u' ' || sign == u'\t' || QarIsNoBreakSpace(sign); }
constexpr bool QarIsBlankOrLineEnd(char16_t sign) { return QarIsBlank(sign) || QarIsLineEnd(sign); }

// With usual spaces instead.
QarUnicodeString QarWithUsualSpaces(const QarUnicodeString& text);

// Without blanks and line ends behind it, or on both sides.

constexpr std::u16string_view QarTrimmedBehind(std::u16string_view text)
{
    while (!text.empty() && QarIsBlankOrLineEnd(text.back())) text.remove_suffix(1);
    return text;
}

constexpr std::u16string_view QarTrimmed(std::u16string_view text)
{
    while (!text.empty() && QarIsBlankOrLineEnd(text.front())) text.remove_prefix(1);
    return QarTrimmedBehind(text);
}

inline QarUnicodeString QarTrimmedBehind(const QarUnicodeString& text)
{
    return QarUnicodeString(QarTrimmedBehind(text.Units()));
}
inline QarUnicodeString QarTrimmed(const QarUnicodeString& text) { return QarUnicodeString(QarTrimmed(text.Units())); }
