#pragma once

#include "QarIZebParm.h"
#include "QarSpecObject.h"

#include <map>
#include <unordered_map>
#include <vector>

// Tells which parameters of a document are new, or show another value than when it was last asked. That costs what has
// changed meanwhile.
class ChangedParameters
{
  public:
    using Features = std::vector<QarVar<QarSpecObject>>;

    // A child of the root, as it is at the start.
    void Add(const QarIZebParm_var& parameter);
    // What a step has changed, also when it is taken back or made again.
    void Note(const Features& features);
    // Oldest first.
    std::vector<QarIZebParm_var> Take(const QarISpecObject_var& root);

  private:
    using Place = std::pair<int, const QarSpecObject*>; // several containers have the same places

    std::unordered_map<const QarSpecObject*, QarUnicodeString> shown_; // when it was last asked
    std::map<Place, QarVar<QarSpecObject>> noted_;
};
