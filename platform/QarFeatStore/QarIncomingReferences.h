#pragma once

#include "QarISpecAttrKey.h"

#include <algorithm>
#include <array>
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
    // What an owner does with the feature.
    enum Role {
        Writer,   // gives it its value, or changes it as a list
        Emptier,  // begins it anew as a list
        Reader,   // reads that, or what a list holds
        Follower, // is outdated when it changes
        Roles
    };
    struct Reference {
        QarSpecObject* owner; // null once the reference is gone
        int count;            // entries of the attribute
        std::uint8_t quality; // of the attribute
        // False once it is known that the owner hasn't that role.
        mutable std::array<bool, Roles> mayBe;
        QarISpecAttrKey* key;
        std::uint64_t since; // grows with each that begins, to whatever feature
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
    // False: no attribute of quality Output has ever been among them.
    bool MayHaveDrivers() const { return mayHaveDrivers_; }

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
    // The same for those whose owners may have the role. The visitor tells whether that is so: who hasn't isn't visited
    // again until the attribute refers to the feature anew or once more, so it doesn't matter how many they are.
    template <class Visitor>
    void ForEach(Role role, Visitor hasRole) const
    {
        for (std::size_t place = Next(role, 0); place < references_.size(); place = Next(role, place + 1)) {
            const Reference& reference = references_[place];
            if (reference.owner && reference.mayBe[role]) reference.mayBe[role] = hasRole(reference);
        }
    }
    // The place from which on to look for the next one that may have the role. Passes many others at once.
    std::size_t Next(Role role, std::size_t place) const
    {
        const bool isAnswer = !index_ || place >= references_.size() || references_[place].mayBe[role];
        return isAnswer ? place : FindNext(role, place);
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
        std::array<Places, Roles> byRole; // of those that may have it, and of some that haven't
    };

    void Add(QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality, std::uint64_t since);
    std::size_t Find(const QarSpecObject* owner, const QarISpecAttrKey* key) const;
    std::size_t FindNext(Role role, std::size_t place) const;
    void Put(std::size_t place, QarSpecObject* owner, QarISpecAttrKey* key, std::uint8_t quality, std::uint64_t since);
    void LearnAnew(std::size_t place);
    void Compact();

    std::vector<Reference> references_;
    std::unique_ptr<Index> index_;
    std::uint32_t gone_ = 0;
    bool isInOrder_ = true, mayHaveDrivers_ = false;
    static inline std::uint64_t last_ = 0;
};
