/*
 * Formats a real with a pattern built from the number of digits, as a string or as a copied
 * buffer.
 */
#include "QarZebNumbersDisplay.h"

#include <cmath>
#include <cstring>

QarUnicodeString QarZebNumbersDisplay::Text(double value, int digits)
{
    const std::string format = "%." + std::to_string(digits) + "g";
    // Negative zero equals 0, so abs takes its sign away, as it does for a NaN.
    const bool hasNoSign = value == 0 || std::isnan(value);
    return QarUnicodeString::BuildFromNum(hasNoSign ? std::abs(value) : value, format.c_str());
}

char* QarZebNumbersDisplay::DoubleToString(double value, int digits, int, int)
{
    const QarUnicodeString text = Text(value, digits);
    return std::strcpy(new char[text.GetLengthInByte() + 1], text.CastToCharPtr());
}
