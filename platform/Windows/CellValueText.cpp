#include "CellValueText.h"

#include <charconv>
#include <cmath>

// The nearest number that has so many significant digits.
static double Rounded(double number, int digits)
{
    char text[32];
    const auto end = std::to_chars(text, std::end(text), number, std::chars_format::scientific, digits - 1);
    std::from_chars(text, end.ptr, number);
    return number;
}

QarUnicodeString CellValueText(const any& value)
{
    constexpr int digits = 15;
    QarUnicodeString text;
    ReadVariant(*value, text, VARIANT_ALPHABOOL);
    const bool mayHaveMore = value->vt == VT_R8 && text.GetLengthInChar() > digits;
    if (mayHaveMore && std::trunc(value->dblVal) != value->dblVal)
        ReadVariant(*any(Rounded(value->dblVal, digits)), text);
    return text;
}
