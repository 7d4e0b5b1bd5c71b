#pragma once

#include "QarZebFunctions.h"

// Bodies of the list methods that make a new list by a text, which gives the item x a value y. They go through the
// items that the list has when the call begins: the text may edit it.

// Lists the values of the items that have the type.
void QarZebExtract(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                   const QarZebEvalContext* context);
// Lists the items by their values; those of another type or without value follow in their old order.
void QarZebSort(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                const QarZebEvalContext* context);
