#pragma once

#include "QarISpecAttrKey.h"

#include <algorithm>
#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

class QarSpecObject;

// The attributes that refer to a feature, in the order in which they began to. Those of a deleted feature aren't among
// them; when it comes back, they get their places back.
class QarIncomingReferences
{
  public:
    struct Reference {
        QarSpecObject* owner; // null once the reference is gone
        QarISpecAttrKey* key;
        std::uint64_t since;  // grows with each that begins, to whatever feature
        int count;            // entries of the attribute
        std::uint8_t quality; // of the attribute
        // False once it is known that the owner doesn't.
        mutable bool mayWrite = true, mayRead = true;
    };

    void Add(QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality) { Add(owner, key, quality, ++last_); }
    // Answers since when it was there. There may be none.
    std::uint64_t Remove(const QarSpecObject* owner, const QarISpecAttrKey* key);
    // One that was there before. After the last one the order has to be restored.
    void PutBack(QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality, std::uint64_t since);
    void RestoreOrder();
    void SetQuality(const QarSpecObject* owner, const QarISpecAttrKey* key, std::uint8_t quality);
    // Those by owners that pass the test.
    template <class Test>
    void RemoveIf(Test test)
    {
        for (Reference& reference : references_)
            if (reference.owner && test(*reference.owner)) reference.owner = nullptr;
        Compact();
    }
    bool IsEmpty() const { return references_.size() == gone_; }

    // Places from 0, for who looks at one after the other. Some may be gone.
    std::size_t Size() const { return references_.size(); }
    const Reference& operator[](std::size_t place) const { return references_[place]; }
    // None may come or go meanwhile.
    template <class Visitor>
    void ForEach(Visitor visit) const
    {
        for (const Reference& reference : references_)
            if (reference.owner) visit(reference);
    }
    // The same for those that may read what the feature holds. The visitor tells whether that is so: who only fills a
    // list isn't visited again as long as the reference lasts.
    template <class Visitor>
    void ForEachReader(Visitor mayRead) const
    {
        for (std::size_t place = NextReader(0); place < references_.size(); place = NextReader(place + 1))
            if (const Reference& reference = references_[place]; reference.owner && reference.mayRead)
                reference.mayRead = mayRead(reference);
    }
    // The place from which on to look for the next one that may read. Passes many others at once.
    std::size_t NextReader(std::size_t place) const
    {
        const bool isAnswer = !index_ || place >= references_.size() || references_[place].mayRead;
        return isAnswer ? place : FindReader(place);
    }
    // The same for those that may write the feature. The visitor tells whether that is so: who only reads it isn't
    // visited again as long as the reference lasts, so it doesn't matter how many they are.
    template <class Visitor>
    void ForEachWriter(Visitor mayWrite) const
    {
        const auto isReader = [&](const Reference& reference) {
            if (reference.owner && reference.mayWrite) reference.mayWrite = mayWrite(reference);
            return !reference.mayWrite;
        };
        if (index_)
            std::erase_if(index_->writers, [&](std::uint32_t place) { return isReader(references_[place]); });
        else
            std::ranges::for_each(references_, isReader);
    }

  private:
    struct Hash {
        std::size_t operator()(const std::pair<const QarSpecObject*, const QarISpecAttrKey*>& end) const
        {
            return std::hash<const void*>()(end.first) * 31 + std::hash<const void*>()(end.second);
        }
    };
    using Places = std::vector<std::uint32_t>; // in order; some may be gone

    // Of many references.
    struct Index {
        std::unordered_map<std::pair<const QarSpecObject*, const QarISpecAttrKey*>, std::size_t, Hash> places;
        Places writers, readers; // of those that may write or read, and of some that don't
    };

    void Add(QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality, std::uint64_t since);
    std::size_t Find(const QarSpecObject* owner, const QarISpecAttrKey* key) const;
    std::size_t FindReader(std::size_t place) const;
    void Compact();

    std::vector<Reference> references_;
    std::unique_ptr<Index> index_;
    std::uint32_t gone_ = 0;
    bool isInOrder_ = true;
    static inline std::uint64_t last_ = 0;
};
