#pragma once

#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebTerm.h"
#include "QarIZebType.h"

// The magnitude of what a formula with that unit computes: the one with the name of the unit, else the first one with
// an equal unit. Null when there is none.
QarIZebType_var QarZebFormulaMagnitude(const QarIZebMKSUnit_var& unit);
// The magnitude of a parameter that can keep the value of the term, whose units have been checked. It may be one that
// formulas don't give, such as a speed. Null when the value has no unit, or one that no magnitude has.
QarIZebMagnitude_var QarZebMeasuredBy(const QarIZebTerm_var& term);
