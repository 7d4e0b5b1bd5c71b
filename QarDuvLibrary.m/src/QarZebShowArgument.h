#pragma once

#include "QarIZebParm.h"

// Display text of an argument of the call that is being evaluated. A computed quantity shows its unit, which only the
// unit check tells: it runs here, and its errors are forgotten.
QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument);
