/*
 * Checks copying between a collection and a list in both directions, where a last argument of 1
 * empties the target first and 0 appends.
 */
#include "QarJuxListServices.h"
#include "QarZebList.h"

#include <gtest/gtest.h>

using Services = QarJuxListServices;
using Collection = QarListValQarBaseUnknown_var;

TEST(ListCopy, KeepsTheOrderAndEmptiesTheTargetOnRequest)
{
    const QarBaseUnknown_var a = QarMake<QarBaseUnknown>(), b = QarMake<QarBaseUnknown>();
    const QarIList_var list = QarMake<QarZebList>();
    Services::FillListFromCollection({b, NULL_var, a}, list, 0);
    EXPECT_EQ(list->GetSize(), 3);

    Collection copy = {a};
    // The target starts with a and gains b and a, so three items remain.
    Services::FillCollectionFromList(list, copy, 0);
    EXPECT_TRUE(copy == Collection({a, b, a})) << "without the null item";
    Services::FillCollectionFromList(list, copy, 1);
    EXPECT_TRUE(copy == Collection({b, a}));

    Services::FillListFromCollection(copy, list, 1);
    EXPECT_EQ(list->GetSize(), 2);
    Services::FillListFromCollection(copy, list, 0);
    EXPECT_EQ(list->GetSize(), 4);

    // A missing target leaves the source alone. A missing source still empties the target when
    // asked to.
    Services::FillListFromCollection(copy, NULL_var, 1);
    EXPECT_EQ(copy.Size(), 2);
    Services::FillCollectionFromList(NULL_var, copy, 1);
    EXPECT_EQ(copy.Size(), 0);
}
