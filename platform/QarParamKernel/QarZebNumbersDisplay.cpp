#include "QarZebNumbersDisplay.h"

#include <cstring>

QarUnicodeString QarZebNumbersDisplay::Text(double value, int digits)
{
    const std::string format = "%." + std::to_string(digits) + "g";
    return QarUnicodeString::BuildFromNum(value == 0 ? 0.0 : value, format.c_str());
}

char* QarZebNumbersDisplay::DoubleToString(double value, int digits, int, int)
{
    const QarUnicodeString text = Text(value, digits);
    return std::strcpy(new char[text.GetLengthInByte() + 1], text.CastToCharPtr());
}
