#pragma once

#include "QarListVal.h"

#include <unordered_map>

// Visits an object, its neighbours, the neighbours of these and so on, depth first. Each object is visited once: loops
// end, and branches that join again cost nothing more. Deleted objects are left out.
class QarZebDependencyWalk
{
  public:
    // The visitor gives the neighbours of the object, in order.
    template <class Visitor>
    void From(const QarBaseUnknown_var& start, const Visitor& visit)
    {
        std::vector<QarBaseUnknown_var> ahead{start};
        while (!ahead.empty()) {
            const QarBaseUnknown_var next = std::move(ahead.back());
            ahead.pop_back();
            if (!next || next->IsNull() || !visited_.emplace(Identity(next), next).second) continue;
            const QarListValQarBaseUnknown_var neighbours = visit(next);
            ahead.insert(ahead.end(), std::make_reverse_iterator(neighbours.end()),
                         std::make_reverse_iterator(neighbours.begin()));
        }
    }

  private:
    // A parameter that stands for another object or parameter is the same as that one.
    static const QarBaseUnknown* Identity(const QarBaseUnknown_var& object);

    std::unordered_map<const QarBaseUnknown*, QarBaseUnknown_var> visited_; // held, so that addresses stay unique
};
