#include "QarIncomingReferences.h"

#include <algorithm>

namespace
{
constexpr std::size_t usualReferences = 3;
constexpr std::size_t fewReferences = 32; // are searched faster than an index
} // namespace

std::size_t QarIncomingReferences::Find(const QarSpecObject* owner, const QarISpecAttrKey* key) const
{
    if (index_) {
        const auto found = index_->places.find({owner, key});
        return found == index_->places.end() ? references_.size() : found->second;
    }
    std::size_t place = 0;
    while (place < references_.size() && (references_[place].owner != owner || references_[place].key != key)) ++place;
    return place;
}

void QarIncomingReferences::Add(QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality, std::uint64_t since)
{
    if (const std::size_t place = Find(owner, key); place < references_.size()) {
        ++references_[place].count;
        return;
    }
    if (references_.size() == references_.capacity() && gone_ > references_.size() / 2) Compact();
    if (index_) {
        index_->places.emplace(std::pair(owner, key), references_.size());
        index_->writers.push_back(static_cast<std::uint32_t>(references_.size()));
    }
    if (references_.empty())
        references_.reserve(usualReferences);
    else
        isInOrder_ &= references_.back().since < since;
    references_.push_back({owner, key, since, 1, quality});
    if (!index_ && references_.size() > fewReferences) Compact();
}

std::uint64_t QarIncomingReferences::Remove(const QarSpecObject* owner, const QarISpecAttrKey* key)
{
    const std::size_t place = Find(owner, key);
    if (place == references_.size()) return 0;
    const std::uint64_t since = references_[place].since;
    if (--references_[place].count) return since;
    references_[place].owner = nullptr;
    ++gone_;
    while (!references_.empty() && !references_.back().owner) {
        references_.pop_back();
        --gone_;
    }
    if (!index_) return since;
    index_->places.erase({owner, key});
    std::vector<std::uint32_t>& writers = index_->writers;
    while (!writers.empty() && writers.back() >= references_.size()) writers.pop_back();
    return since;
}

void QarIncomingReferences::PutBack(QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality,
                                    std::uint64_t since)
{
    if (!isInOrder_) return Add(owner, key, quality, since);
    const auto former = std::ranges::lower_bound(references_, since, {}, &Reference::since);
    const bool isStillFree = former != references_.end() && former->since == since && !former->owner;
    if (!isStillFree) return Add(owner, key, quality, since);
    *former = {owner, key, since, 1, quality};
    --gone_;
    if (!index_) return;
    const auto place = static_cast<std::uint32_t>(former - references_.begin());
    index_->places.emplace(std::pair(owner, key), place);
    const auto next = std::ranges::lower_bound(index_->writers, place);
    if (next == index_->writers.end() || *next != place) index_->writers.insert(next, place);
}

void QarIncomingReferences::SetQuality(const QarSpecObject* owner, const QarISpecAttrKey* key, std::uint8_t quality)
{
    if (const std::size_t place = Find(owner, key); place < references_.size()) references_[place].quality = quality;
}

void QarIncomingReferences::RestoreOrder()
{
    if (std::exchange(isInOrder_, true)) return;
    std::ranges::sort(references_, {}, &Reference::since);
    Compact();
}

// Without the places of those that are gone, and with an index of the others when they are many.
void QarIncomingReferences::Compact()
{
    std::erase_if(references_, [](const Reference& reference) { return !reference.owner; });
    gone_ = 0;
    index_.reset();
    if (references_.size() <= fewReferences) return;
    index_ = std::make_unique<Index>();
    index_->places.reserve(references_.size());
    for (std::uint32_t i = 0; i < references_.size(); ++i) {
        index_->places.emplace(std::pair(references_[i].owner, references_[i].key), i);
        if (references_[i].mayWrite) index_->writers.push_back(i);
    }
}
