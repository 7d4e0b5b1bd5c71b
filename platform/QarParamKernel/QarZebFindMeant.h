#pragma once

#include "QarUnicodeString.h"

// What a user means who types something that doesn't exist, written as it has to be. Empty when that can't be told.

// Also for the symbol of a unit.
QarUnicodeString QarZebFindMeantType(const QarUnicodeString& written);
// Also a unit in the notation of other languages, such as "m/s^2", "N*m" or "°C". Long texts are none.
QarUnicodeString QarZebFindMeantUnit(const QarUnicodeString& written);
// A quotient of units that has no symbol, as a text computes it behind the number: W/(1m2*1K) for "W_m2K" or "W/m2K".
QarUnicodeString QarZebFindMeantQuotient(const QarUnicodeString& written);
// For a sign that keyboards don't have, such as "≤". Null for others.
const char* QarZebFindMeantSign(std::u16string_view written);
