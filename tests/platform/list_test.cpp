/*
 * Checks the list templates with numbers, texts and object handles: sorting, positions, removal,
 * editions and the ownership of entries. Positions start at 1, and 0 stands for "not found".
 * Several tests pass an entry of a list back into the same list, where a change could move or
 * destroy the entry while it is still being read. The edition lets a caller who remembers a list
 * see whether its old entries may have changed.
 */
#include "QarError.h"
#include "QarListVal.h"
#include "QarUnicodeString.h"

#include <gtest/gtest.h>

namespace
{
class Item : public virtual QarBaseUnknown
{
    QAR_CLASS(Item, QarBaseUnknown)
};

// Shared by ByChance and RaiseLater; the test sets it to 0 before it counts on the fiftieth
// comparison.
int comparisons = 0;

int Ascending(int* a, int* b) { return *a - *b; }
int AlwaysSmaller(int*, int*) { return -1; }
int AlwaysGreater(int*, int*) { return 1; }
int ByChance(int* a, int* b) { return (*a * 31 + *b * 17 + ++comparisons) % 3 - 1; }
int RaiseLater(int* a, int* b)
{
    // Sorting 100 entries takes at least 99 comparisons, so the fiftieth comes in the middle of
    // the work.
    if (++comparisons == 50) throw QarError::ThrowSmartPtr(QarMake<QarError>("", ""));
    return *a - *b;
}

QarRawCollint Shuffled()
{
    QarRawCollint list;
    // 37 and 100 have no common factor, so each number from 0 to 99 comes up once: 0, 37, 74, 11
    // and so on.
    for (int i = 0; i < 100; ++i) list.Append(i * 37 % 100);
    return list;
}
} // namespace

TEST(List, SortSurvivesEveryComparison)
{
    const QarRawCollint shuffled = Shuffled();
    QarRawCollint sorted;
    for (int i = 0; i < 100; ++i) sorted.Append(i);

    for (auto* const compare : {Ascending, AlwaysSmaller, AlwaysGreater, ByChance}) {
        QarRawCollint list = shuffled;
        list.QuickSort(compare);
        // A comparison that contradicts itself leaves no order to expect. Sorting once more shows
        // whether the entries themselves are still complete.
        if (compare != Ascending) list.QuickSort(Ascending);
        EXPECT_EQ(list, sorted) << "an entry is lost or there twice";
    }
    QarRawCollint list = shuffled;
    comparisons = 0;
    EXPECT_THROW(list.QuickSort(RaiseLater), QarError::ThrowSmartPtr);
    // A sort that is broken off must leave the list as it was, not half sorted.
    EXPECT_EQ(list, shuffled);
}

TEST(List, EntriesKeepTheirPlaces)
{
    QarListValQarUnicodeString list{"a", "b", "a"};
    list.InsertAt(1, list[2]); // an entry of the list itself
    list.InsertAt(5, "c");
    EXPECT_EQ(list, (QarListValQarUnicodeString{"b", "a", "b", "a", "c"}));
    EXPECT_EQ(list.Locate("b"), 1);
    EXPECT_EQ(list.Locate("b", 2), 3);
    EXPECT_EQ(list.Locate("z"), 0);
    // Only the first "b" goes, although the reference is to the third entry: b a b a c becomes a b
    // a c, and without its duplicate a b c.
    EXPECT_EQ(list.RemoveValue(list[3]), 1);
    EXPECT_EQ(list.RemoveValue("z"), 0);
    EXPECT_EQ(list.RemoveDuplicates(), 1);
    EXPECT_EQ(list, (QarListValQarUnicodeString{"a", "b", "c"}));

    QarListValQarUnicodeString other{"c", "a", "a", "d"};
    // The result is one of the inputs as well. It keeps the order of the first list and takes "a"
    // once.
    QarListValQarUnicodeString::Intersection(other, list, other);
    EXPECT_EQ(other, (QarListValQarUnicodeString{"c", "a"}));
}

// Whoever remembers a list need not compare it.
TEST(List, EditionStaysWhileEntriesOnlyJoinAtTheEnd)
{
    const struct {
        const char* what;
        void (*change)(QarRawCollint& list);
        bool isSame;
    } changes[] = {
        {"append", [](QarRawCollint& list) { list.Append(4); }, true},
        {"insert at the end", [](QarRawCollint& list) { list.InsertAt(4, 4); }, true},
        {"insert", [](QarRawCollint& list) { list.InsertAt(3, 4); }, false},
        {"remove", [](QarRawCollint& list) { list.RemovePosition(3); }, false},
        {"remove all", [](QarRawCollint& list) { list.RemoveAll(); }, false},
        {"remove duplicates", [](QarRawCollint& list) { list.RemoveDuplicates(); }, false},
        {"sort", [](QarRawCollint& list) { list.QuickSort(Ascending); }, false},
        {"intersect", [](QarRawCollint& list) { QarRawCollint::Intersection(list, {1}, list); }, false},
        {"assign",
         [](QarRawCollint& list) {
             list = QarRawCollint{3, 1, 1};
         },
         false},
        {"copy", [](QarRawCollint& list) { list = QarRawCollint(std::as_const(list)); }, false},
    };
    // Each case starts from 3, 1, 1, so position 4 is the end and position 3 lies before the last
    // entry.
    for (const auto& [what, change, isSame] : changes) {
        QarRawCollint list{3, 1, 1};
        const std::uint64_t edition = list.Edition().Number();
        change(list);
        EXPECT_EQ(list.Edition().Number() == edition, isSame) << what;
        // The number 0 is kept for lists that nobody can remember, as shown below.
        EXPECT_NE(list.Edition().Number(), 0) << what;
    }

    QarRawCollint list{3, 1, 1};
    // A reference that can be written to leaves the list here. Later changes through it go unseen,
    // so the edition is 0 until new contents are assigned.
    int& entry = list[1];
    list.RemovePosition(3);
    EXPECT_EQ(list.Edition().Number(), 0) << "it may be written at any time";
    entry = 4;
    list = QarRawCollint{3, 1, 1};
    EXPECT_NE(list.Edition().Number(), 0);
}

// A single entry lies in the list itself, several elsewhere.
TEST(List, HoldsItsEntriesHoweverManyThereAre)
{
    // From 0 to 7 entries, so that the empty list, the single entry and the change to separate
    // storage all occur.
    for (int count = 0; count < 8; ++count) {
        const QarBaseUnknown_var item = QarMake<Item>();
        QarListValQarBaseUnknown_var list;
        // The reference points into storage that may be replaced while the list grows, so the
        // entry must be taken over before the old storage goes.
        for (int i = 0; i < count; ++i) list.Append(i ? list[1] : item); // an entry of the list that grows
        QarListValQarBaseUnknown_var copy = list, moved = std::move(copy), other{NULL_var, item, item, item};
        EXPECT_EQ(moved, list);
        EXPECT_EQ(copy.Size(), 0);
        copy.Append(item);
        // This drops the four former entries of the target; the null among them must not be found
        // afterwards.
        other = std::move(moved);
        moved = other;
        moved.InsertAt(1, item);
        EXPECT_EQ(moved.Size(), count + 1);
        for (QarListValQarBaseUnknown_var* each : {&list, &copy, &moved, &other}) {
            EXPECT_EQ(each->Locate(NULL_var), 0);
            while (each->Size()) each->RemovePosition(each->Size());
            EXPECT_EQ(each->Locate(item), 0);
        }
        // With the lists emptied, only the local handle may hold the object. A release forgotten
        // in a copy or move would leave it shared.
        EXPECT_FALSE(item->IsShared()) << count;
    }
}

TEST(List, PositionOutsideRaises)
{
    QarRawCollint list{1, 2};
    for (const int position : {-1, 0, 3}) {
        EXPECT_THROW(list[position], QarError::ThrowSmartPtr);
        EXPECT_THROW(list.RemovePosition(position), QarError::ThrowSmartPtr);
    }
    // Inserting allows one position more than reading, the one behind the last entry. With two
    // entries 3 would do, and 4 raises.
    EXPECT_THROW(list.InsertAt(4, 1), QarError::ThrowSmartPtr);
    EXPECT_EQ(list, (QarRawCollint{1, 2}));
}

TEST(List, HandlesMayBeNull)
{
    const QarBaseUnknown_var item = QarMake<Item>();
    QarListValQarBaseUnknown_var list{NULL_var, item, NULL_var};
    EXPECT_EQ(list.Locate(item), 2);
    // Nulls count as equal to each other: the second one goes, and the first stays at position 1.
    EXPECT_EQ(list.RemoveDuplicates(), 1);
    EXPECT_EQ(list.RemoveValue(NULL_var), 1);
}
