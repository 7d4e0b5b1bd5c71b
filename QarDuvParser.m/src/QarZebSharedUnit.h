#pragma once

#include "QarUnicodeString.h"

// The unit of the other number where the first one has none itself: mm for 10 in "between 10 and 20 mm". Empty for any
// other values.
QarUnicodeString QarZebSharedUnit(const QarUnicodeString& number, const QarUnicodeString& other);
