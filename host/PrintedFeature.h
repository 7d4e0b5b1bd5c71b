#pragma once

#include "QarISpecObject.h"

// What the user is shown of a document: its own parameters and checks, and those in its sets. A check has its result as
// value, with its message when it has failed; one that is switched off has none.

// These are false for null, which a handle on a deleted feature becomes.
bool IsPrinted(const QarISpecObject_var& feature, const QarISpecObject_var& root);
// Whether what lies in it is printed: the root, and sets at any depth below it.
bool IsPrintedPlace(QarISpecObject_var place, const QarISpecObject_var& root);

// Parameters first. Those in a set come behind those beside it; what lies in the same place, oldest first.
QarListValQarISpecObject_var FindPrinted(const QarISpecObject_var& root);

// By which commands find it, wherever it lies.
QarUnicodeString PrintedName(const QarISpecObject_var& feature);
// "NAME = VALUE", and the second half alone.
QarUnicodeString PrintedLine(const QarISpecObject_var& feature);
QarUnicodeString PrintedValue(const QarISpecObject_var& feature);

// What stands behind the name of a relation, action or reaction that needs a look: " (inactive)" for one that is
// switched off, " (units don't fit)", or both. Mostly empty.
QarUnicodeString StateOf(const QarISpecObject_var& feature);
