#pragma once

#include "ListText.h"
#include "QarSpecObject.h"

#include <unordered_map>
#include <unordered_set>
#include <vector>

// Tells which printed features of a document are new, or show another value than when it was last asked. Takes time
// only for what has changed meanwhile.
class ChangedValues
{
  public:
    using Features = std::vector<QarVar<QarSpecObject>>;

    explicit ChangedValues(const QarISpecObject_var& root) : root_(root) {}

    // Called before each command that may change something. Only the first call does anything.
    void NotePresent();
    // Features that undo steps have changed, also when these are taken back or made again.
    void Note(const Features& features);
    // For steps that the undo history has forgotten: any feature may have changed.
    void NoteAll();
    // The new and changed features, in the order in which they are printed.
    std::vector<QarISpecObject_var> Take();

  private:
    struct Shown {
        QarVar<QarSpecObject> feature; // held, since another one could be made in its place
        QarUnicodeString value;        // of a list, only a digest
    };

    // What lies in a set comes and goes with it, though only the set itself may be noted.
    void FollowPlace(const QarVar<QarSpecObject>& feature);
    // Lists show the values in them, also those of lists further inside.
    void NoteListsAround(const QarSpecObject& value);
    // Compares it with what was last shown, and keeps what is shown now.
    bool HasChanged(const QarVar<QarSpecObject>& feature, ListDigests& digests);
    // Of those noted, which are done with then.
    Features FindChanged();

    const QarISpecObject_var root_;
    std::unordered_map<const QarSpecObject*, Shown> shown_;                  // when it was last asked
    std::unordered_map<const QarSpecObject*, QarVar<QarSpecObject>> places_; // what lay in them was shown then
    Features noted_;                                                         // each once
    std::unordered_set<const QarSpecObject*> known_;
    bool isPresentNoted_ = false;
};
