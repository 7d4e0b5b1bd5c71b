#pragma once

#include "QarIZebParm.h"
#include "QarIZebType.h"
#include "QarIZebUnit.h"
#include "QarUnicodeString.h"

// Ends of messages about a text that is no value, as far as a reason can be told; else nothing.

// What keeps it from being a number. Where a unit is given, numbers have to be in that one, and stand alone.
QarUnicodeString QarZebFindSlip(const QarUnicodeString& value, const QarIZebUnit_var& unit = NULL_var);
// The same for a unit that doesn't exist: never nothing, and without a sign before it.
QarUnicodeString QarZebTellUnknownUnit(const QarUnicodeString& symbol);
// What keeps it from being a value of that type, or of that parameter, which may have limits.
QarUnicodeString QarZebFindSlip(const QarIZebType_var& type, const QarUnicodeString& value,
                                const QarIZebUnit_var& unit = NULL_var);
QarUnicodeString QarZebFindSlip(const QarIZebParm_var& parameter, const QarUnicodeString& value,
                                const QarIZebUnit_var& unit = NULL_var);

// A number in another notation as it has to be written: 7.85 g_cm3 for "7.85 g/cm³". Empty where nobody can tell which
// one is meant. The type is that of the parameter, or null for a new one; the number may have another one.
QarUnicodeString QarZebMendValue(const QarIZebType_var& type, const QarUnicodeString& written);
// Whether a number with a decimal comma is meant, such as "12,5mm".
bool QarZebHasDecimalComma(const QarUnicodeString& value);
// What a number means if its point separates thousands: 1250mm for "1.250mm". Empty where it can't.
QarUnicodeString QarZebWithoutThousands(const QarUnicodeString& value);
