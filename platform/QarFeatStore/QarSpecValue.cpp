/*
 * Keeps what an attribute holds: one entry in place, or a list in blocks once there are several or
 * one that stands for nothing. QarSpecValue changes between these forms by itself: Insert and
 * Exchange go over to a list when a single entry can't express the content, and Take goes back
 * when the list runs empty. QarSpecList finds an entry by a binary search in starts_, so an
 * insertion or removal has to move the starts of all later blocks.
 */
#include "QarSpecValue.h"

#include "QarSpecObject.h"

#include <iterator>

namespace
{
constexpr std::size_t longestBlock = 256;
} // namespace

QarSpecContent::Content QarSpecContent::Of(int kind)
{
    switch (kind) {
    case TCInteger:
    case TCBoolean:
        return Number;
    case TCReal:
        return Real;
    case TCText:
    case TCOctets:
    case TCConfiguration:
        return Text;
    case TCReference:
    case TCLink:
    case TCComponent:
        return Object;
    default:
        return Unknown;
    }
}

// Counts the starts that are not beyond the index. With starts_ {256, 384}, index 300 gives block
// 1 and becomes 44. Index 256 gives block 1 and becomes 0, so what is inserted at a border goes to
// the later block.
int QarSpecList::Find(int& index) const
{
    const auto after = std::ranges::upper_bound(starts_, index);
    if (after == starts_.begin()) return 0;
    index -= *(after - 1);
    return static_cast<int>(after - starts_.begin());
}

void QarSpecList::MoveStartsAfter(int block, int distance)
{
    // The first block has no item in starts_, so starts_[block] belongs to the one after it.
    for (std::size_t i = block; i < starts_.size(); ++i) starts_[i] += distance;
}

QarSpecEntry& QarSpecList::operator[](int index)
{
    Block& block = GetBlock(Find(index));
    return block[index];
}

void QarSpecList::Insert(int index, QarSpecEntry entry)
{
    const int place = index, number = Find(index);
    Block& block = GetBlock(number);
    block.insert(block.begin() + index, std::move(entry));
    ++size_;
    MoveStartsAfter(number, 1);
    if (block.size() <= longestBlock) return;
    // A list that grows at its end leaves full blocks behind.
    const bool grows = index + 1 == static_cast<int>(block.size());
    // An append that makes 257 entries leaves 256 and starts a block of one; an insertion
    // elsewhere splits them into 128 and 129.
    const auto middle = grows ? block.end() - 1 : block.begin() + longestBlock / 2;
    const int start = place - index + static_cast<int>(middle - block.begin());
    Block second(std::make_move_iterator(middle), std::make_move_iterator(block.end()));
    block.erase(middle, block.end());
    // This may move the blocks and leave the reference to the present one dangling, so that one is
    // cut before.
    others_.insert(others_.begin() + number, std::move(second));
    starts_.insert(starts_.begin() + number, start);
}

QarSpecEntry QarSpecList::Take(int index)
{
    const int number = Find(index);
    Block& block = GetBlock(number);
    QarSpecEntry entry = std::move(block[index]);
    block.erase(block.begin() + index);
    --size_;
    MoveStartsAfter(number, -1);
    // The first block stays when it is empty. The start of the next one is then 0, and Find passes
    // on to it.
    if (block.empty() && number) {
        others_.erase(others_.begin() + number - 1);
        starts_.erase(starts_.begin() + number - 1);
    }
    return entry;
}

int QarSpecValue::Size() const
{
    if (const List* list = std::get_if<List>(&content_)) return (*list)->Size();
    return std::get<QarSpecEntry>(content_).index() ? 1 : 0;
}

const QarSpecEntry* QarSpecValue::Find(int index) const
{
    if (index < 0 || index >= Size()) return nullptr;
    const List* list = std::get_if<List>(&content_);
    return list ? &(**list)[index] : &std::get<QarSpecEntry>(content_);
}

QarSpecList& QarSpecValue::MakeList()
{
    if (QarSpecEntry* single = std::get_if<QarSpecEntry>(&content_)) {
        auto list = std::make_unique<QarSpecList>();
        if (single->index()) list->Insert(0, std::move(*single));
        content_ = std::move(list);
    }
    return *std::get<List>(content_);
}

void QarSpecValue::Insert(int index, QarSpecEntry entry)
{
    if (!Size() && entry.index())
        content_ = std::move(entry);
    else
        MakeList().Insert(index, std::move(entry));
}

void QarSpecValue::Exchange(int index, QarSpecEntry& entry)
{
    // A single entry that stands for nothing would count 0, and its place would be lost.
    if (!entry.index()) MakeList();
    std::swap(*Find(index), entry);
}

QarSpecEntry QarSpecValue::Take(int index)
{
    if (auto* single = std::get_if<QarSpecEntry>(&content_)) return std::exchange(*single, {});
    QarSpecList& list = *std::get<List>(content_);
    QarSpecEntry entry = list.Take(index);
    if (!list.Size()) content_ = QarSpecEntry();
    return entry;
}

QarSpecValue QarSpecValue::Copy() const
{
    const QarSpecList* list = GetList();
    if (!list) return std::get<QarSpecEntry>(content_);
    QarSpecValue copy;
    // A list with one entry that isn't empty becomes a single value in the copy.
    list->ForEach([&](const QarSpecEntry& entry) { copy.Insert(copy.Size(), entry); });
    return copy;
}

std::vector<QarVar<QarSpecObject>> QarSpecValue::Features() const
{
    std::vector<QarVar<QarSpecObject>> features;
    ForEachFeature([&](QarSpecObject& feature) { features.emplace_back(&feature); });
    return features;
}
