#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// For functions that assign. Whether the target takes a value with the unit of the source; if not, that is an error.
bool QarZebTakesUnit(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context);
