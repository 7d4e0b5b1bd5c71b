#pragma once

#include "QarISpecAttrKey.h"

#include <algorithm>
#include <memory>
#include <variant>
#include <vector>

class QarSpecObject;

// What an attribute holds at one place: nothing, a number, a text (also octets, in the text's narrow form), a feature,
// or an object that is no feature. A feature that was deleted or isn't loaded keeps its place.
using QarSpecEntry =
    std::variant<std::monostate, int, double, QarUnicodeString, QarVar<QarSpecObject>, QarBaseUnknown_var>;

// Which of these an attribute holds.
struct QarSpecContent {
    enum Content { Number = 1, Real, Text, Object, Unknown };

    static Content Of(int kind);
};

// The entries of a list, counted from 0. Kept in blocks, so that an entry is found, comes and goes quickly in lists of
// any length.
class QarSpecList
{
  public:
    int Size() const { return size_; }
    QarSpecEntry& operator[](int index);
    const QarSpecEntry& operator[](int index) const { return const_cast<QarSpecList&>(*this)[index]; }
    void Insert(int index, QarSpecEntry entry);
    QarSpecEntry Take(int index);

    template <class Visitor>
    void ForEach(Visitor visit) const
    {
        for (int i = 0; i < Blocks(); ++i)
            for (const QarSpecEntry& entry : GetBlock(i)) visit(entry);
    }

    // First entry that passes the test, or -1. Looks near that index first.
    template <class Test>
    int Locate(Test test, int near = 0) const
    {
        int middle = 0;
        while (middle + 1 < Blocks() && near >= static_cast<int>(GetBlock(middle).size()))
            near -= static_cast<int>(GetBlock(middle++).size());
        for (int distance = 0; distance < Blocks(); ++distance)
            for (const int i : {middle - distance, middle + distance}) {
                if (i < 0 || i >= Blocks() || (i != middle && !distance)) continue;
                const auto found = std::ranges::find_if(GetBlock(i), test);
                if (found == GetBlock(i).end()) continue;
                int index = static_cast<int>(found - GetBlock(i).begin());
                for (int before = 0; before < i; ++before) index += static_cast<int>(GetBlock(before).size());
                return index;
            }
        return -1;
    }
    // For who remembers indices: how far the entry that was located last had moved. The next one mostly has, too.
    mutable int shift = 0;

  private:
    using Block = std::vector<QarSpecEntry>;

    int Blocks() const { return static_cast<int>(others_.size()) + 1; }
    const Block& GetBlock(int i) const { return i ? others_[i - 1] : first_; }
    Block& GetBlock(int i) { return i ? others_[i - 1] : first_; }
    // Number of the block that has the entry, or in which it can be inserted; the index becomes the one in that block.
    int Find(int& index) const;
    void MoveStartsAfter(int block, int distance);

    int size_ = 0;
    Block first_; // all of a short list
    std::vector<Block> others_;
    std::vector<int> starts_; // index of the first entry of each of the others
};

// The value of an attribute: nothing, one entry, or several. Most lists have one, and are kept like a single value.
class QarSpecValue
{
  public:
    QarSpecValue() = default;
    QarSpecValue(QarSpecEntry entry) : content_(std::move(entry)) {}

    // A single value counts 0 or 1.
    int Size() const;
    // Null outside. The index of a single value is 0.
    const QarSpecEntry* Find(int index) const;
    QarSpecEntry* Find(int index) { return const_cast<QarSpecEntry*>(std::as_const(*this).Find(index)); }
    // Null when it isn't a single number.
    double* FindReal()
    {
        auto* entry = std::get_if<QarSpecEntry>(&content_);
        return entry ? std::get_if<double>(entry) : nullptr;
    }
    // Entries of lists.
    void Insert(int index, QarSpecEntry entry);
    void Exchange(int index, QarSpecEntry& entry);
    QarSpecEntry Take(int index);
    // Null for a single entry.
    const QarSpecList* GetList() const
    {
        const List* list = std::get_if<List>(&content_);
        return list ? list->get() : nullptr;
    }
    // With a list of its own.
    QarSpecValue Copy() const;

    template <class Visitor>
    void ForEach(Visitor visit) const
    {
        if (const auto* list = std::get_if<List>(&content_))
            (*list)->ForEach(visit);
        else if (const auto& entry = std::get<QarSpecEntry>(content_); entry.index())
            visit(entry);
    }

    // For who replaces entries.
    template <class Visitor>
    void ForEach(Visitor visit)
    {
        std::as_const(*this).ForEach([&](const QarSpecEntry& entry) { visit(const_cast<QarSpecEntry&>(entry)); });
    }

    // Also deleted features, and those that aren't loaded.
    template <class Visitor>
    void ForEachFeature(Visitor visit) const
    {
        ForEach([&](const QarSpecEntry& entry) {
            if (const auto* feature = std::get_if<QarVar<QarSpecObject>>(&entry)) visit(**feature);
        });
    }
    // The same for whoever changes the value meanwhile.
    std::vector<QarVar<QarSpecObject>> Features() const;

  private:
    using List = std::unique_ptr<QarSpecList>;

    QarSpecList& MakeList();

    // An entry that stands for nothing has a place only in a list.
    std::variant<QarSpecEntry, List> content_;
};

#include "QarSpecChange.h"
