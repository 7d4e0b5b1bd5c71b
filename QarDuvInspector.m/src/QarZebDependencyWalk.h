#pragma once

#include "QarListVal.h"

#include <unordered_map>

// Goes from an object to its neighbours, and on to theirs, each time as far as it leads before the next one has its
// turn. Each object has one turn: loops end, and branches that join again cost nothing more. What is deleted has none.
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

    std::unordered_map<const QarBaseUnknown*, QarBaseUnknown_var> visited_; // held, so that none takes another's place
};
