#pragma once

#include "QarIZebType.h"

// Of a value as people write it: a number with or without unit, true, false, or a text in quotes. Null for a text
// without them, which could be a name.
QarIZebType_var QarZebTypeOfConstant(const QarUnicodeString& text);
