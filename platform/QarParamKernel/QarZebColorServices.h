#pragma once

#include "QarUnicodeString.h"

// Colours as texts: "255,0,0".
class QarZebColorServices
{
  public:
    static void RGBToString(int red, int green, int blue, QarUnicodeString& text);
    // A text that is no colour leaves the numbers.
    static void StringToRGB(const QarUnicodeString& text, int& red, int& green, int& blue);
};
