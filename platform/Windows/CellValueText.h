#pragma once

#include "any.h"

// The value of a cell as spreadsheet programs show it: of numbers with a fraction, digits beyond the 15th are remains
// of a calculation.
QarUnicodeString CellValueText(const any& value);
