/*
 * Copies items between a list interface and a collection, in either direction, and empties the
 * destination first if asked.
 */
#include "QarJuxListServices.h"

void QarJuxListServices::FillCollectionFromList(const QarIList_var& list, QarListValQarBaseUnknown_var& collection,
                                                int clear)
{
    // Comes before the null check, so a null list still empties the collection.
    if (clear) collection.RemoveAll();
    if (!list) return;
    for (int i = 1; i <= list->GetSize(); ++i) {
        QarBaseUnknown_var item;
        list->GetItem(i, item);
        if (item) collection.Append(item);
    }
}

void QarJuxListServices::FillListFromCollection(const QarListValQarBaseUnknown_var& collection,
                                                const QarIList_var& list, int clear)
{
    if (!list) return;
    if (clear) list->RemoveAll();
    for (const QarBaseUnknown_var& item : collection) list->SetItem(0, item);
}
