#pragma once

#include "QarUnicodeString.h"

#include <optional>

// What a user means who types something that doesn't exist, written as it has to be. Empty when that can't be told.

// Also for the symbol of a unit.
QarUnicodeString QarZebFindMeantType(const QarUnicodeString& written);
// For a sign that keyboards don't have, such as "≤". Null for others.
const char* QarZebFindMeantSign(std::u16string_view written);
// The exponent with which the text begins: "-3" for "⁻³". It is as long as it was.
QarUnicodeString QarZebReadSuperscript(std::u16string_view text);

// A number with which a text begins, written with a power of ten: 2.1e5 for "2.1*10^5" and "2.1·10⁵".
struct QarZebPowerOfTen {
    std::size_t length; // as it is written
    QarUnicodeString own;

    static std::optional<QarZebPowerOfTen> Read(std::u16string_view text);
};
