#pragma once

#include "QarISpecObject.h"

#include <string>

// For an equation that names the unit of each number, as in Pump [kW] = p [bar]*Q [l/min]/600 or Pump/kW = p/bar*…:
// the command that computes the parameter, in quotes. Empty for all else.
std::string HowToCountInUnits(const QarUnicodeString& assignment, const QarISpecObject_var& root);
// The same for a number: 'set Width = 2cm' for Width [cm] = 2. The command is "set " or "formula ".
std::string HowToGiveInUnit(const char* command, const QarUnicodeString& assignment, const QarISpecObject_var& root);
