#pragma once

#include "QarUnicodeString.h"

// Values in a row whose last unit belongs to all of them: 6mm; 8mm; 10 mm for "6; 8; 10 mm". Others stay as they are.
QarUnicodeString QarZebWithCommonUnit(const QarUnicodeString& row);
