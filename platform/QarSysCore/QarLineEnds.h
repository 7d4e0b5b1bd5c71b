#pragma once

#include "QarUnicodeString.h"

// What ends a line of a program, be it a script or a text of the language: "\n", "\r\n" or "\r" alone. Whoever shows a
// program or counts its lines sees the same ones as those who read it.

constexpr bool QarIsLineEnd(char16_t sign) { return sign == u'\n' || sign == u'\r'; }

// Where the line after the one at that place begins; npos in the last one.
constexpr std::size_t QarNextLine(std::u16string_view text, std::size_t place = 0)
{
    while (place < text.size() && !QarIsLineEnd(text[place])) ++place;
    if (place == text.size()) return text.npos;
    return place + (text.substr(place).starts_with(u"\r\n") ? 2 : 1);
}

// The number of the line in which the text ends; 1 is the first one.
int QarLastLine(std::u16string_view text);

// With another text for each line end.
QarUnicodeString QarReplaceLineEnds(QarUnicodeString text, const QarUnicodeString& by);
// As messages show it.
inline QarUnicodeString QarInOneLine(const QarUnicodeString& text) { return QarReplaceLineEnds(text, " "); }
// Of several lines, all but the first are indented, or they could pass for others that stand below.
inline QarUnicodeString QarIndented(const QarUnicodeString& text) { return QarReplaceLineEnds(text, "\n  "); }
