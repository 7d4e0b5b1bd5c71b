#pragma once

#include "QarZebFctExpr.h"

// Whether the type's values are numbers or truth values, which run as no text.
bool QarZebIsNumber(const QarIZebType_var& type);

// Methods such as Filter run a text on each item of a list. Tells whether that text could run an item that is a text
// itself, or hand it to something that may. False only where it stands there and does no more than to compute a value.
bool QarZebMayRunItems(const QarZebFctExpr& method);
