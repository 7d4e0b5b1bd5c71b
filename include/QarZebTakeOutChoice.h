#pragma once

#include "QarUnicodeString.h"

#include <vector>

// Other languages choose between values, where this one chooses between statements. Each gives the text with its first
// choice as it has to be written here. Empty for a text without, and where it can't be read for certain.

// if a > 1 { b = 2 } else { b = 3 } for b = IF(a > 1; 2; 3)
QarUnicodeString QarZebTakeOutOfRule(const QarUnicodeString& text);
// (a > 1 and b > 2) or (not(a > 1) and b > 3) for b > IF(a > 1; 2; 3)
QarUnicodeString QarZebTakeOutOfCheck(const QarUnicodeString& text);

// What a formula gives with each value of its first choice: 2*8mm and 2*5mm for 2*(a > 1 ? 8mm : 5mm)
std::vector<QarUnicodeString> QarZebChosenValues(const QarUnicodeString& formula);
