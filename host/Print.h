#pragma once

#include "QarPrintable.h"

#include <iostream>

// All that reaches the user's terminal goes through here or, as a message, through QarUserHandler.

inline QarUnicodeString WithOwnLineEnds(QarUnicodeString text)
{
    text.ReplaceAll("\r\n", "\n");
    return text;
}

inline void Print(const QarUnicodeString& text)
{
    std::cout << QarPrintableOutput(WithOwnLineEnds(text)).CastToCharPtr();
}
inline void PrintError(const QarUnicodeString& text)
{
    std::cerr << QarPrintable(WithOwnLineEnds(text)).CastToCharPtr();
}
