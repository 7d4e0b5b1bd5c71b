#pragma once

#include "QarSpecObject.h"

#include <unordered_map>
#include <vector>

// Tells which printed features of a document are new, or show another value than when it was last asked. That costs
// what has changed meanwhile.
class ChangedValues
{
  public:
    using Features = std::vector<QarVar<QarSpecObject>>;

    explicit ChangedValues(const QarISpecObject_var& root) : root_(root) {}

    // Before whatever may change something. Only the first time matters.
    void NotePresent();
    // What a step has changed, also when it is taken back or made again.
    void Note(const Features& features);
    // In the order in which they are printed.
    std::vector<QarISpecObject_var> Take();

  private:
    const QarISpecObject_var root_;
    std::unordered_map<const QarSpecObject*, QarUnicodeString> shown_; // when it was last asked
    // Each once. Most steps change the same features as one before, in the same order.
    Features noted_;
    std::unordered_map<const QarSpecObject*, std::size_t> places_;
    std::size_t next_ = 0;
    bool isPresentNoted_ = false;
};
