#pragma once

#include "QarISpecObject.h"

// What the user is shown of a document: its own parameters, and its checks. A check has its result as value, with its
// message when it has failed; one that is switched off has none.

// False for null, as which a deleted feature answers.
bool IsPrinted(const QarISpecObject_var& feature, const QarISpecObject_var& root);
// Parameters first; each oldest first.
QarListValQarISpecObject_var FindPrinted(const QarISpecObject_var& root);

// "NAME = VALUE", and the second half alone.
QarUnicodeString PrintedLine(const QarISpecObject_var& feature);
QarUnicodeString PrintedValue(const QarISpecObject_var& feature);

// "NAME", or "NAME (inactive)" for a relation or reaction that is switched off.
QarUnicodeString NameWithState(const QarISpecObject_var& feature);
