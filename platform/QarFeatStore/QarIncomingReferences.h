#pragma once

#include "QarISpecAttrKey.h"

#include <memory>
#include <unordered_map>
#include <vector>

class QarSpecObject;

// The attributes that refer to a feature, in the order in which they began to. Deleted features are still among the
// owners, since they may come back.
class QarIncomingReferences
{
  public:
    struct Reference {
        QarSpecObject* owner; // null once the reference is gone
        QarISpecAttrKey* key;
        int count; // entries of the attribute
    };

    void Add(QarSpecObject* owner, QarISpecAttrKey* key);
    void Remove(const QarSpecObject* owner, const QarISpecAttrKey* key);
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

  private:
    struct Hash {
        std::size_t operator()(const std::pair<const QarSpecObject*, const QarISpecAttrKey*>& end) const
        {
            return std::hash<const void*>()(end.first) * 31 + std::hash<const void*>()(end.second);
        }
    };
    // Places of many references.
    using Index = std::unordered_map<std::pair<const QarSpecObject*, const QarISpecAttrKey*>, std::size_t, Hash>;

    std::size_t Find(const QarSpecObject* owner, const QarISpecAttrKey* key) const;
    void Compact();

    std::vector<Reference> references_;
    std::unique_ptr<Index> index_;
    std::size_t gone_ = 0;
};
