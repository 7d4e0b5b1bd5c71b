/*
 * Writes three numbers as a text separated by commas, and reads such a text back.
 */
#include "QarZebColorServices.h"

#include <charconv>

void QarZebColorServices::RGBToString(int red, int green, int blue, QarUnicodeString& text)
{
    text = QarNumberText(red) + "," + QarNumberText(green) + "," + QarNumberText(blue);
}

void QarZebColorServices::StringToRGB(const QarUnicodeString& text, int& red, int& green, int& blue)
{
    const char behind[] = {',', ',', '\0'};
    // Collected here first, so that "255,0,x" fails at the third number without having changed red
    // or green.
    int numbers[3];
    const char* next = text.CastToCharPtr();
    const char* end = next + text.GetLengthInByte();
    for (int i = 0; i < 3; ++i) {
        const auto [stop, error] = std::from_chars(next, end, numbers[i]);
        // Each number must be followed at once by its own delimiter, the last by the closing zero,
        // so "1,2,3,4" is refused.
        if (error != std::errc() || *stop != behind[i]) return;
        next = stop + 1;
    }
    red = numbers[0];
    green = numbers[1];
    blue = numbers[2];
}
