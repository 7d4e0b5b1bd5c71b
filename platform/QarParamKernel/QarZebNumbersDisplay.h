#pragma once

#include "QarUnicodeString.h"

// Writes reals for people and for the language, which reads them back within a relative 1e-8.
class QarZebNumbersDisplay
{
  public:
    // Up to that many significant digits, with "." in every locale, zero without sign.
    static QarUnicodeString Text(double value, int digits = 9);
    // The same; the caller frees it with delete[].
    static char* DoubleToString(double value, int digits, int, int);
};
