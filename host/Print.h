#pragma once

#include "QarPrintable.h"

#include <ostream>

// All that reaches the user's terminal goes through here or, as a message, through QarUserHandler.
inline void Print(std::ostream& stream, QarUnicodeString text)
{
    text.ReplaceAll("\r\n", "\n");
    stream << QarPrintable(text).CastToCharPtr();
}
