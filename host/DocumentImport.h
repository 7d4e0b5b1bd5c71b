#pragma once

#include "QarISpecObject.h"

// Makes parameters and formulas of the document from a sheet, and changes those that are there. The user hears of
// values that don't fit, and of relations that had to go. Throws Refused when nothing could be imported.
void ImportSheet(const QarUnicodeString& file, const QarISpecObject_var& root);
