#pragma once

#include "QarIZebMKSUnit.h"
#include "QarIZebType.h"

// The magnitude of what a formula with that unit computes: the one with the name of the unit, else the first one with
// an equal unit. Null when there is none.
QarIZebType_var QarZebFormulaMagnitude(const QarIZebMKSUnit_var& unit);
