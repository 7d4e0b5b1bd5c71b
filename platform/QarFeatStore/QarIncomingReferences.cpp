#include "QarIncomingReferences.h"

namespace
{
constexpr std::size_t usualReferences = 3;
constexpr std::size_t fewReferences = 32; // are searched faster than an index
} // namespace

std::size_t QarIncomingReferences::Find(const QarSpecObject* owner, const QarISpecAttrKey* key) const
{
    if (index_) {
        const auto found = index_->find({owner, key});
        return found == index_->end() ? references_.size() : found->second;
    }
    std::size_t place = 0;
    while (place < references_.size() && (references_[place].owner != owner || references_[place].key != key)) ++place;
    return place;
}

void QarIncomingReferences::Add(QarSpecObject* owner, QarISpecAttrKey* key)
{
    if (const std::size_t place = Find(owner, key); place < references_.size()) {
        ++references_[place].count;
        return;
    }
    if (references_.size() == references_.capacity() && gone_ > references_.size() / 2) Compact();
    if (index_) index_->emplace(std::pair(owner, key), references_.size());
    if (references_.empty()) references_.reserve(usualReferences);
    references_.push_back({owner, key, 1});
    if (!index_ && references_.size() > fewReferences) Compact();
}

void QarIncomingReferences::Remove(const QarSpecObject* owner, const QarISpecAttrKey* key)
{
    const std::size_t place = Find(owner, key);
    if (place == references_.size() || --references_[place].count) return;
    references_[place].owner = nullptr;
    if (index_) index_->erase({owner, key});
    ++gone_;
    while (!references_.empty() && !references_.back().owner) {
        references_.pop_back();
        --gone_;
    }
}

// Without the places of those that are gone, and with an index of the others when they are many.
void QarIncomingReferences::Compact()
{
    std::erase_if(references_, [](const Reference& reference) { return !reference.owner; });
    gone_ = 0;
    index_.reset();
    if (references_.size() <= fewReferences) return;
    index_ = std::make_unique<Index>();
    index_->reserve(references_.size());
    for (std::size_t i = 0; i < references_.size(); ++i)
        index_->emplace(std::pair(references_[i].owner, references_[i].key), i);
}
