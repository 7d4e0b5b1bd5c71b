#pragma once

#include "QarKnowledgeInterfaces.h"

// Display text of argument i, from 1, of the call that is being evaluated. A computed quantity shows its unit, which
// only the unit check tells: it runs here, and its errors are forgotten.
QarUnicodeString QarZebShowArgument(const QarListValQarBaseUnknown_var& arguments, int i);
