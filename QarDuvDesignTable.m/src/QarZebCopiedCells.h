#pragma once

#include "QarIZebMagnitude.h"
#include "QarZebSheetCall.h"

// CellAsReal gives metres and radians as plain numbers, which another cell would take for its own mm or deg. What an
// argument measures that only has such numbers, or their sum, or is a local variable with them. Null for all else, such
// as a product, which may convert the number.
QarIZebMagnitude_var QarZebQuantityOfCopiedCells(const QarZebSheetCall& call, int position);
