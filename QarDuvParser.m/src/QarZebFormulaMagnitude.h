#pragma once

#include "QarIZebMKSUnit.h"
#include "QarIZebType.h"

// The magnitude that a formula of that unit gives: the one that the unit has the name of, else the first that is equal.
// Null when there is none.
QarIZebType_var QarZebFormulaMagnitude(const QarIZebMKSUnit_var& unit);
