#pragma once

#include "QarIList.h"

// Copies between the lists of the language and those of the code. `clear` not 0 empties the target first. A null list
// of the language is left alone.
class QarJuxListServices
{
  public:
    // Without its null items.
    static void FillCollectionFromList(const QarIList_var& list, QarListValQarBaseUnknown_var& collection, int clear);
    static void FillListFromCollection(const QarListValQarBaseUnknown_var& collection, const QarIList_var& list,
                                       int clear);
};
