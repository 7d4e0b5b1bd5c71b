#pragma once

#include <unordered_map>
#include <vector>

// The places of keys in the order of their arrival, from 0; of equal ones, the first. A few are compared, many hashed.
template <class Key>
class QarZebKeyIndex
{
  public:
    int Size() const { return static_cast<int>(keys_.size()); }
    const std::vector<Key>& Keys() const { return keys_; }

    // -1 when it isn't there.
    int Find(const Key& key) const
    {
        if (!places_.empty()) {
            const auto found = places_.find(key);
            return found == places_.end() ? -1 : found->second;
        }
        for (int place = 0; place < Size(); ++place)
            if (keys_[place] == key) return place;
        return -1;
    }

    void Add(const Key& key)
    {
        constexpr int fewEnoughToCompare = 8;

        if (keys_.empty()) keys_.reserve(fewEnoughToCompare);
        keys_.push_back(key);
        if (!places_.empty())
            places_.try_emplace(key, Size() - 1);
        else if (Size() > fewEnoughToCompare)
            for (int place = 0; place < Size(); ++place) places_.try_emplace(keys_[place], place);
    }

    // Forgets the last ones.
    void Shorten(int size)
    {
        for (; Size() > size; keys_.pop_back()) {
            const auto found = places_.find(keys_.back());
            if (found != places_.end() && found->second == Size() - 1) places_.erase(found);
        }
    }

  private:
    std::vector<Key> keys_;
    std::unordered_map<Key, int> places_;
};
