#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// Display text of an argument of the call that the context's evaluation is at, with the unit of a computed quantity.
QarUnicodeString QarZebShowArgument(const QarIZebParm_var& argument, const QarZebEvalContext* context);
