#pragma once

#include "QarISpecObject.h"

#include <string>

// The commands, each in quotes, that do what is meant by one whose left side is written as in other languages. Empty
// for a command that isn't.

// "parameter": Width As Length = 5mm, Width := 5mm
std::string HowToDeclare(const QarUnicodeString& declaration, const QarISpecObject_var& root);
// "set", "formula" and "reaction", with the blank behind them, where no parameter has the name before "=":
// Width: Length = 5mm, Width(Height) = 2*Height, Width { Height = 3mm }
std::string HowToAssign(const char* command, const QarUnicodeString& assignment, const QarISpecObject_var& root);
