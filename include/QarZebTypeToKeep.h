#pragma once

#include "QarIZebTerm.h"
#include "QarIZebType.h"

class QarZebMajordome;
class QarZebTerm;

// The type that a variable or parameter needs to keep the value with its unit. It may be one that formulas don't give,
// such as a speed. Null when only the run tells it. The names are those of the text.
QarIZebType_var QarZebTypeToKeep(const QarIZebTerm_var& value, QarZebMajordome& names);
// The one that all items of the list need, as far as the text or the document shows it. Null for none.
QarIZebType_var QarZebTypeOfItems(const QarIZebTerm_var& list, QarZebMajordome& names);
// Whether the value never has decimals, though its type has.
bool QarZebIsAlwaysWhole(QarZebTerm& value);
