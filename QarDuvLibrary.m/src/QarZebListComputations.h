#pragma once

#include "QarZebFunctions.h"

// Bodies of the list methods that compute with the items, or change them, by a text that calls the item x. They go
// through the items that the list has when the call begins: the text may edit it.

// Gives its last argument the sum, the lowest or the highest of the values that the text has for the items; 0 or an
// empty text when that fails.
void QarZebCompute(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                   const QarZebEvalContext* context);
// Runs the text on the items until one has another type.
void QarZebApply(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                 const QarZebEvalContext* context);
