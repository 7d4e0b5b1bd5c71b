#pragma once

#include "QarIList.h"
#include "QarISpecObject.h"
#include "QarIZebMKS.h"

#include <functional>

// What lists may hold, and which items are the same.

// How many items a list can have. Without a limit, a loop that doubles a list would take all memory. An item needs
// about 250 bytes, and 2 KB in a document, which also keeps what an undo needs.
constexpr int QarZebMostItems = 1'000'000, QarZebMostStoredItems = 100'000;

// Raises an error when a list would get more items than that.
void QarZebCheckListSize(int size, int most);

// So many items at the beginning of a list, and how many the lists in them have.
struct QarZebCountedItems {
    int items = 0, inside = 0;
};
// The same for what a list of a document takes over from another one, with all lists in it: each place gets a copy of
// its own. Counts all of them, but for those that are known.
QarZebCountedItems QarZebCheckListContent(const QarIList& taken, const QarBaseUnknown_var& taker,
                                          QarZebCountedItems known = {});

// The feature itself instead of a volatile parameter that only points at it, or of a proxy while its target is there.
QarBaseUnknown_var QarZebWithoutReference(const QarBaseUnknown_var& item);

// Whether the item is a value, which goes with its list. A list of a document keeps it as a feature, others don't. The
// last value of a deleted parameter is one.
bool QarZebIsListValue(const QarISpecObject_var& item);

// 1kg and 1m are equal numbers, but not the same value. What has no unit, like a text, fits everything.
bool QarZebMeasureTheSame(const QarIZebMKS_var& first, const QarIZebMKS_var& second);

// Whether each item is the same object, or an equal value, as that of the other list at its place. The second list may
// lack items of the first that are skipped, if any are. Raises an error for lists that no document could hold. That
// many items at the beginning are known to be equal.
bool QarZebHaveEqualItems(const QarIList& first, const QarIList& second,
                          const std::function<bool(const QarBaseUnknown_var&)>& isSkipped = nullptr, int known = 0);

// How many items both lists begin with: the same objects, or equal values of the same type. Of so many that is known.
int QarZebCountSameItems(const QarIList& first, const QarIList& second, int known = 0);
