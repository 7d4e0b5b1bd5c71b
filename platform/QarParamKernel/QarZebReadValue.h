#pragma once

#include "QarIZebType.h"

#include <optional>

// The number that a text stands for in a type: a quantity in storage units, a Boolean as 0 or 1, an enumeration's text
// by its number. Nothing when it doesn't read, and for types without numbers. What a parameter accepts is decided here.
std::optional<double> QarZebReadValue(const QarIZebType_var& type, const QarUnicodeString& text);
