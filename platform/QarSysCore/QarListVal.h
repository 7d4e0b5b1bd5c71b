/*
 * Keeps values in QarListItems, and beside them a QarListEdition by which readers notice that what
 * they remember of the list no longer holds. Removing, reordering or inserting before the end ends
 * the edition's number; handing out a writable entry gives it up, as later writes go unseen.
 * Appending touches neither. The functions that rebuild the list fill another one first and then
 * move its entries in.
 */
#pragma once

#include "QarBaseUnknown.h"
#include "QarListEdition.h"
#include "QarListItems.h"

#include <algorithm>
#include <unordered_set>
#include <vector>

class QarUnicodeString;

[[noreturn]] void QarThrowOutsideList(int position, int size);

// A list of values. Positions count from 1. Copied by value.
template <class Item>
class QarListVal
{
  public:
    QarListVal() = default;
    QarListVal(std::initializer_list<Item> items) : items_(items) {}

    int Size() const { return items_.Size(); }
    Item& operator[](int position)
    {
        // The reference may be written through at any later time, so the number becomes 0, and no
        // later End brings it back.
        edition_.GiveUp();
        return items_.begin()[Index(position)];
    }
    const Item& operator[](int position) const { return items_.begin()[Index(position)]; }

    void Append(Item item) { items_.Append(std::move(item)); }
    // Before the entry at that position; size + 1 appends.
    void InsertAt(int position, const Item& item)
    {
        if (position < 1 || position > Size() + 1) QarThrowOutsideList(position, Size());
        // At Size() + 1 the entry only joins at the end, which leaves the number valid; further in
        // front, others change their positions.
        if (position <= Size()) edition_.End();
        items_.Insert(position - 1, item);
    }

    // First position from `from` on, 0 when absent.
    int Locate(const Item& item, int from = 1) const
    {
        for (int i = std::max(from, 1); i <= Size(); ++i)
            if (items_.begin()[i - 1] == item) return i;
        return 0;
    }

    // Removes the first occurrence; its former position or 0.
    int RemoveValue(const Item& item)
    {
        const int position = Locate(item);
        if (position) RemovePosition(position);
        return position;
    }
    void RemovePosition(int position)
    {
        edition_.End();
        items_.Remove(Index(position));
    }
    void RemoveAll()
    {
        // End would leave a number that was given up at 0. Here no entry is left that somebody
        // could write to, so the list may get a number again.
        edition_ = {};
        items_.Clear();
    }
    int RemoveDuplicates();

    // Smallest first. The comparison may raise, and may contradict itself.
    void QuickSort(int (*compare)(Item*, Item*));

    // The common entries in the order of `a`, each once.
    static void Intersection(const QarListVal& a, const QarListVal& b, QarListVal& result);

    friend bool operator==(const QarListVal& a, const QarListVal& b) { return a.items_ == b.items_; }

    const QarListEdition& Edition() const { return edition_; }

    auto begin()
    {
        // A loop over a list that isn't const comes here even if it only reads, and costs the
        // edition its number.
        edition_.GiveUp();
        return items_.begin();
    }
    auto end()
    {
        edition_.GiveUp();
        return items_.end();
    }
    auto begin() const { return items_.begin(); }
    auto end() const { return items_.end(); }

  private:
    int Index(int position) const
    {
        // With three entries, 3 gives 2, while 0 and 4 throw; in an empty list every position
        // throws.
        if (position < 1 || position > Size()) [[unlikely]]
            QarThrowOutsideList(position, Size());
        return position - 1;
    }

    QarListItems<Item> items_;
    QarListEdition edition_;
};

template <class Item>
int QarListVal<Item>::RemoveDuplicates()
{
    QarListVal kept;
    // Entries with an Identity() are the same when that pointer is, and null ones count as one
    // value. Others are hashed if possible, else compared with those kept so far.
    if constexpr (requires(const Item& item) { item->Identity(); }) {
        std::unordered_set<const QarBaseUnknown*> known;
        for (const Item& item : items_)
            if (known.insert(item ? item->Identity() : nullptr).second) kept.Append(item);
    } else if constexpr (requires(const Item& item) { std::hash<Item>()(item); }) {
        std::unordered_set<Item> known;
        for (const Item& item : items_)
            if (known.insert(item).second) kept.Append(item);
    } else {
        for (const Item& item : items_)
            if (!kept.Locate(item)) kept.Append(item);
    }
    const int removed = Size() - kept.Size();
    items_ = std::move(kept.items_);
    edition_.End();
    return removed;
}

template <class Item>
void QarListVal<Item>::Intersection(const QarListVal& a, const QarListVal& b, QarListVal& result)
{
    // Filled apart from the result, which may be `a` or `b` itself. {3, 1, 3} and {3, 2} give {3}.
    QarListVal common;
    for (const Item& item : a.items_)
        if (b.Locate(item) && !common.Locate(item)) common.Append(item);
    result.items_ = std::move(common.items_);
    result.edition_.End();
}

// A merge sort over the places: whatever the comparison answers, no entry is lost and none outside the list is read.
template <class Item>
void QarListVal<Item>::QuickSort(int (*compare)(Item*, Item*))
{
    // Only pointers are sorted at first. If the comparison raises, no entry has been moved yet.
    std::vector<Item*> order, merged;
    for (Item& item : items_) order.push_back(&item);
    // Cuts the runs off at the end: of three entries, width 2 merges places 0 and 1 with place 2
    // alone.
    const auto last = [&](std::size_t position) { return order.begin() + std::min(position, order.size()); };
    for (std::size_t width = 1; width < order.size(); width *= 2) {
        merged.clear();
        for (std::size_t first = 0; first < order.size(); first += 2 * width) {
            auto left = last(first), right = last(first + width);
            const auto leftEnd = right, rightEnd = last(first + 2 * width);
            // The right one goes first only if it is smaller, so equal entries keep their order.
            while (left != leftEnd && right != rightEnd)
                merged.push_back(compare(*right, *left) < 0 ? *right++ : *left++);
            merged.insert(merged.end(), left, leftEnd);
            merged.insert(merged.end(), right, rightEnd);
        }
        order.swap(merged);
    }
    QarListItems<Item> sorted;
    for (Item* item : order) sorted.Append(std::move(*item));
    items_ = std::move(sorted);
    edition_.End();
}

using QarListValQarBaseUnknown_var = QarListVal<QarBaseUnknown_var>;
using QarListValQarUnicodeString = QarListVal<QarUnicodeString>;
using QarListPtrQarBaseUnknown = QarListVal<QarBaseUnknown*>;
using QarRawCollPV = QarListVal<void*>;
using QarRawCollint = QarListVal<int>;
using QarRawColldouble = QarListVal<double>;
template <class Item>
using QarOmxArray = QarListVal<Item>;
