#pragma once

#include "QarIZebType.h"
#include "QarUnicodeString.h"

class QarZebMajordome;

// For advice that writes a part of a text in another way. The names are those of the whole text.

// The type of what the part gives, by which it also tells its unit. Null where it can't be read by itself.
QarIZebType_var QarZebTypeOfPart(const QarUnicodeString& part, QarZebMajordome& names);

// What a quantity is divided by, with the unit in which `print` shows that: 5mm for 5, where other languages count
// lengths in millimetres. As it is where it has a unit, and where nothing is measured.
QarUnicodeString QarZebDivisorWithUnit(const QarUnicodeString& divisor, const QarUnicodeString& dividend,
                                       QarZebMajordome& names);
