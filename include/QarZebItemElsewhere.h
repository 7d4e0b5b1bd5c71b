#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// What the user is told when a list can't hold a parameter, since that lies in another document. It can hold the value:
// a formula or rule that makes the whole list puts that in, and follows it.

// For the present call, which hands the item to the list. The same call with the value would add it at each change.
QarUnicodeString QarZebWhyItemIsRefused(const QarBaseUnknown_var& item, const QarZebEvalContext* context);

// Empty unless the object belongs to no document at all, such as an argument of a relation.
QarUnicodeString QarZebWhyNoListHolds(const QarBaseUnknown_var& item);

// For the text that is evaluated now, if any: it gives a list all its items, and this one is left out. Told once for
// each text.
void QarZebTellLeftOutItem(const QarBaseUnknown_var& item);
