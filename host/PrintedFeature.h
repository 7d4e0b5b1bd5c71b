#pragma once

#include "QarISpecObject.h"

// What the user is shown of a document: its own parameters, and its checks. A check has its result as value, with its
// message when it has failed; one that is switched off has none.

// False for null, which a handle on a deleted feature becomes.
bool IsPrinted(const QarISpecObject_var& feature, const QarISpecObject_var& root);
// Parameters first; each oldest first.
QarListValQarISpecObject_var FindPrinted(const QarISpecObject_var& root);

// "NAME = VALUE", and the second half alone. Commands find a parameter by that name, wherever it lies.
QarUnicodeString PrintedLine(const QarISpecObject_var& feature);
QarUnicodeString PrintedValue(const QarISpecObject_var& feature);

// What stands behind the name of a relation, action or reaction that needs a look: " (inactive)" for one that is
// switched off, " (units don't fit)", or both. Mostly empty.
QarUnicodeString StateOf(const QarISpecObject_var& feature);
