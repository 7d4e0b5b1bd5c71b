#pragma once

#include "QarLineEnds.h"
#include "QarPrintable.h"

#include <iostream>

// All that reaches the user's terminal goes through here or, as a message, through QarUserHandler.

inline QarUnicodeString WithOwnLineEnds(QarUnicodeString text)
{
    text.ReplaceAll("\r\n", "\n");
    return text;
}

// A line of a list, such as "Width = 20mm".
inline QarUnicodeString AsListed(const QarUnicodeString& line) { return QarIndented(line) + "\n"; }

inline void Print(const QarUnicodeString& text)
{
    std::cout << QarPrintableOutput(WithOwnLineEnds(text)).CastToCharPtr();
}
inline void PrintError(const QarUnicodeString& text)
{
    std::cerr << QarPrintable(WithOwnLineEnds(text)).CastToCharPtr();
}
