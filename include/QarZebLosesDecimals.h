#pragma once

#include "QarIZebParm.h"

class QarZebEvalContext;
class QarZebTerm;

// Whether the value is an item of a list that has decimals, but the target takes only whole numbers. Tells it, and
// leaves the target without value: other values like that are refused when the text is read, but only its run shows
// what an item is.
bool QarZebLosesDecimals(const QarIZebParm_var& target, QarZebTerm& value, const QarZebEvalContext* context);
