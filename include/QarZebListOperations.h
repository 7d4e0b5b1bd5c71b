#pragma once

#include "QarIList.h"
#include "QarIZebFunction.h"
#include "QarIZebMKS.h"
#include "QarIZebSignature.h"

#include <vector>

// What lists do alike, however they keep their items.

// Lists have an end, since one that a loop doubles would take all memory. An item needs about 250 bytes, and 2 KB in a
// document, which also keeps the way back.
constexpr int QarZebMostItems = 1'000'000, QarZebMostStoredItems = 100'000;

// Raises an error when a list would get more items than that.
void QarZebCheckListSize(int size, int most);

// The same for what a list of a document takes over from another one, with all lists in it: each place gets a copy of
// its own.
void QarZebCheckListContent(const QarIList& taken, const QarBaseUnknown_var& taker);

// The object itself instead of a volatile parameter that only points at it, when it is a feature.
QarBaseUnknown_var QarZebWithoutReference(const QarBaseUnknown_var& item);

// 1kg and 1m are equal numbers, but not the same value. What has no unit, like a text, fits everything.
bool QarZebMeasureTheSame(const QarIZebMKS_var& first, const QarIZebMKS_var& second);

// First position from `start` on, or 0. Values are found by an equal value, everything else by itself.
int QarZebFindItem(const QarIList& list, QarBaseUnknown* item, int start);

// Whether each item is the same object, or an equal value, as that of the other list at its place. Raises an error for
// lists that no document could hold.
bool QarZebHaveEqualItems(const QarIList& first, const QarIList& second);

// The function, or else the operator, of that name for two items of the list. Null when the name means nothing.
QarIZebFunction_var QarZebFindItemFunction(const QarIList& list, const QarUnicodeString& name,
                                           const QarIZebType_var& result, QarIZebSignature::Mode notation);

// The positions of the items, the lowest item's first. Equal ones change places. E_FAIL when a comparison fails, of
// which nobody else hears.
HRESULT QarZebOrderItems(const QarListValQarBaseUnknown_var& items, const QarIZebFunction_var& isLower,
                         std::vector<int>& order);

// Valuates the result with the first item, then with what the operation makes of the result and each of the others.
// E_FAIL when one is no parameter or an operation fails, of which nobody else hears.
HRESULT QarZebFoldItems(const QarIList& list, const QarIZebFunction_var& operation, const QarIZebParm_var& result);
