#pragma once

#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebTerm.h"
#include "QarIZebType.h"

// The magnitude that a formula of that unit gives: the one that the unit has the name of, else the first that is equal.
// Null when there is none.
QarIZebType_var QarZebFormulaMagnitude(const QarIZebMKSUnit_var& unit);
// That of a parameter which keeps the value of the term, once its units are checked: also a speed. Null when it has no
// unit, or one that no magnitude has.
QarIZebMagnitude_var QarZebMeasuredBy(const QarIZebTerm_var& term);
