/*
 * Keeps references in a vector ordered by `since`, with a hash index and lists by role once there
 * are more than 32. A place is a position in that vector, so a removed reference isn't erased from
 * the middle: it loses its owner, counts in gone_, and its place can be taken again by PutBack
 * until Compact closes the gaps and rebuilds the index. PutBack may append out of order, which
 * clears isInOrder_ until RestoreOrder sorts.
 */
#include "QarIncomingReferences.h"

#include "QarSpecUpdate.h"

#include <algorithm>
#include <functional>
#include <utility>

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
        return LearnAnew(place);
    }
    // Instead of growing, a full vector that is more than half gone is compacted: of 8 places with
    // 5 gone, 3 remain.
    if (references_.size() == references_.capacity() && gone_ > references_.size() / 2) Compact();
    if (references_.empty())
        references_.reserve(usualReferences);
    else
        isInOrder_ &= references_.back().since < since;
    references_.emplace_back();
    Put(references_.size() - 1, owner, key, quality, since);
    if (!index_ && references_.size() > fewReferences) Compact();
}

void QarIncomingReferences::Put(std::size_t place, QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality,
                                std::uint64_t since)
{
    references_[place] = {owner, 1, quality, {}, key, since};
    if (index_) index_->places.emplace(std::pair(owner, key), place);
    LearnAnew(place);
}

std::uint64_t QarIncomingReferences::Remove(const QarSpecObject* owner, const QarISpecAttrKey* key)
{
    const std::size_t place = Find(owner, key);
    if (place == references_.size()) return 0;
    // Goes back to the caller for PutBack. Real values begin at 1, so 0 can stand for "not found".
    const std::uint64_t since = references_[place].since;
    // Several entries of one attribute share a reference, which goes with the last of them.
    if (--references_[place].count) return since;
    references_[place].owner = nullptr;
    ++gone_;
    // Gone places stay only between live ones, so the last reference has an owner whenever Add
    // compares its `since`.
    while (!references_.empty() && !references_.back().owner) {
        references_.pop_back();
        --gone_;
    }
    if (!index_) return since;
    index_->places.erase({owner, key});
    // Places cut off at the end will be given to other references, so the lists mustn't name them.
    // Gone ones further in may stay, since ForEach skips them.
    for (Places& places : index_->byRole)
        while (!places.empty() && places.back() >= references_.size()) places.pop_back();
    return since;
}

void QarIncomingReferences::PutBack(QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality,
                                    std::uint64_t since)
{
    if (!isInOrder_) return Add(owner, key, quality, since);
    // Gone references keep their `since`, so the search finds the old place: with 4, 7 (gone) and
    // 9, putting back 7 takes place 1. If it is taken, as by an earlier entry of the same
    // attribute, or was dropped, Add counts or appends instead.
    const auto former = std::ranges::lower_bound(references_, since, {}, &Reference::since);
    const bool isStillFree = former != references_.end() && former->since == since && !former->owner;
    if (!isStillFree) return Add(owner, key, quality, since);
    --gone_;
    Put(former - references_.begin(), owner, key, quality, since);
}

// Called when the owner there begins to refer to the feature, or does so in another way: nothing is known of its roles.
void QarIncomingReferences::LearnAnew(std::size_t place)
{
    const Reference& reference = references_[place];
    reference.mayBe.fill(true);
    if (reference.quality == QarSpecUpdate::Output) mayHaveDrivers_ = reference.owner->mayHaveOutputs_ = true;
    if (!index_) return;
    for (Places& places : index_->byRole) {
        const auto next = std::ranges::lower_bound(places, place);
        // The place may still be listed from before, and a second mention would break the strict
        // order.
        if (next == places.end() || *next != place) places.insert(next, static_cast<std::uint32_t>(place));
    }
}

// Drops those that haven't the role when they are many, so that they aren't passed again.
std::size_t QarIncomingReferences::FindNext(Role role, std::size_t place) const
{
    const auto mayBe = [&](std::uint32_t each) { return references_[each].mayBe[role]; };
    Places& places = index_->byRole[role];
    const auto first = std::ranges::lower_bound(places, place), next = std::find_if(first, places.end(), mayBe);
    // Read before the erasure below, which invalidates the iterators.
    const std::size_t found = next == places.end() ? references_.size() : *next;
    // With 10 places listed, passing 6 triggers the clean-up, passing 5 doesn't.
    if (2 * (next - first) > std::ssize(places)) std::erase_if(places, std::not_fn(mayBe));
    return found;
}

void QarIncomingReferences::SetQuality(const QarSpecObject* owner, const QarISpecAttrKey* key, std::uint8_t quality)
{
    const std::size_t place = Find(owner, key);
    if (place == references_.size() || std::exchange(references_[place].quality, quality) == quality) return;
    LearnAnew(place);
}

void QarIncomingReferences::RestoreOrder()
{
    if (std::exchange(isInOrder_, true)) return;
    std::ranges::sort(references_, {}, &Reference::since);
    // Sorting has moved the references, so the places in the index no longer fit.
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
    // Ascending places keep each list by role sorted for the binary searches. What visitors have
    // learnt in mayBe carries over.
    for (std::uint32_t i = 0; i < references_.size(); ++i) {
        index_->places.emplace(std::pair(references_[i].owner, references_[i].key), i);
        for (int role = 0; role < Roles; ++role)
            if (references_[i].mayBe[role]) index_->byRole[role].push_back(i);
    }
}
