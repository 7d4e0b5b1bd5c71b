#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// Display text of an argument of the call that the context's evaluation is at. A computed quantity shows its unit,
// which only the unit check tells: it runs here, unless the evaluation does that, and its errors are forgotten.
QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument, const QarZebEvalContext* context);
