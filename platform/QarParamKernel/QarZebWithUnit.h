#pragma once

#include "QarIZebMagnitude.h"
#include "QarUnicodeString.h"

#include <vector>

// Symbols of the units in which somebody may count who writes a number without one. The first is that in which values
// are shown.
std::vector<QarUnicodeString> QarZebUsualUnits(const QarIZebMagnitude_var& magnitude);

// The number with each of these units, since nobody can tell which one is meant: "5Pa or 5MPa".
QarUnicodeString QarZebWithUnit(const QarUnicodeString& number, const std::vector<QarUnicodeString>& units);
