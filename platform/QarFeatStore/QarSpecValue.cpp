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

QarSpecList::Block& QarSpecList::Find(int& index)
{
    if (others_.empty() || index < static_cast<int>(first_.size())) return first_;
    // From the nearer end: long lists grow at theirs.
    int end = size_;
    for (auto block = others_.rbegin(); index > size_ / 2 && block != others_.rend(); ++block) {
        end -= static_cast<int>(block->size());
        if (index < end) continue;
        index -= end;
        return *block;
    }
    index -= static_cast<int>(first_.size());
    for (Block& block : others_) {
        const int size = static_cast<int>(block.size());
        if (index < size || &block == &others_.back()) return block;
        index -= size;
    }
    return first_;
}

QarSpecEntry& QarSpecList::operator[](int index)
{
    Block& block = Find(index);
    return block[index];
}

void QarSpecList::Insert(int index, QarSpecEntry entry)
{
    Block& block = Find(index);
    block.insert(block.begin() + index, std::move(entry));
    ++size_;
    if (block.size() <= longestBlock) return;
    // A list that grows at its end leaves full blocks behind.
    const bool grows = index + 1 == static_cast<int>(block.size());
    const auto middle = grows ? block.end() - 1 : block.begin() + longestBlock / 2;
    Block second(std::make_move_iterator(middle), std::make_move_iterator(block.end()));
    block.erase(middle, block.end());
    const auto place = &block == &first_ ? others_.begin() : others_.begin() + (&block - others_.data()) + 1;
    others_.insert(place, std::move(second));
}

QarSpecEntry QarSpecList::Take(int index)
{
    Block& block = Find(index);
    QarSpecEntry entry = std::move(block[index]);
    block.erase(block.begin() + index);
    --size_;
    if (block.empty() && &block != &first_) others_.erase(others_.begin() + (&block - others_.data()));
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

void QarSpecValue::Insert(int index, QarSpecEntry entry)
{
    if (!std::holds_alternative<List>(content_)) content_ = std::make_unique<QarSpecList>();
    std::get<List>(content_)->Insert(index, std::move(entry));
}

QarSpecEntry QarSpecValue::Take(int index)
{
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
    list->ForEach([&](const QarSpecEntry& entry) { copy.Insert(copy.Size(), entry); });
    return copy;
}

std::vector<QarVar<QarSpecObject>> QarSpecValue::Features() const
{
    std::vector<QarVar<QarSpecObject>> features;
    ForEachFeature([&](QarSpecObject& feature) { features.emplace_back(&feature); });
    return features;
}
