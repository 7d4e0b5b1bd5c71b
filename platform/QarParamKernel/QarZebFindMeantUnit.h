#pragma once

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarUnicodeString.h"

#include <functional>

// What is meant by a unit in the notation of other languages or handbooks. Empty when that can't be told, and for
// longer texts.
constexpr int QarZebLongestUnit = 24;

// The symbol: m_s2 for "m/s^2", Nm for "N*m", degC for "°C".
QarUnicodeString QarZebFindMeantUnit(const QarUnicodeString& written);
// The same behind a number that somebody has typed: L for "l". In a sheet, a single letter is rather a remark.
QarUnicodeString QarZebFindTypedUnit(const QarUnicodeString& written);
// The unit, whether it is written as here or not. Null for none.
QarIZebUnit_var QarZebReadUnit(const QarUnicodeString& written);
// What is measured in such a unit, also where no symbol can be told: Mass for "Mg".
QarIZebMagnitude_var QarZebFindMeantMagnitude(const QarUnicodeString& written);
// A quotient that has no symbol, as a text computes it behind the number: W/(1m2*1K) for "W/m2K", /1K for "K^-1". Empty
// where a parameter may be meant: `isName` tells whether there is one.
QarUnicodeString QarZebFindMeantQuotient(const QarUnicodeString& written,
                                         const std::function<bool(const QarUnicodeString&)>& isName);
// The same behind a number that somebody has typed as a whole value: also /1min for "/min", "1/min" and "min-1".
QarUnicodeString QarZebFindTypedQuotient(const QarUnicodeString& written,
                                         const std::function<bool(const QarUnicodeString&)>& isName);
// The unit of a speed of rotation that is written as such a quotient: rpm for "/min". Empty for all else.
QarUnicodeString QarZebFindMeantRotation(const QarUnicodeString& written);
// A number with its unit, where the number changes, too: 2000kg for "2Mg", 0.375in for "3/8in".
QarUnicodeString QarZebFindMeantValue(const QarUnicodeString& written);
