/*
 * Finds the printed features that are new or show another value, in the order in which they are
 * printed. Note puts features in a queue, from which known_ keeps duplicates. FindChanged works
 * through it, and may lengthen it on the way by the children of a feature that came or went, and
 * by the lists around a value. Each is compared with its entry in shown_, which then takes the new
 * value, and Take sorts the result.
 */
#include "ChangedValues.h"

#include "PrintedFeature.h"
#include "QarDuvList.h"
#include "QarIParmPublisher.h"
#include "QarIZebParm.h"
#include "QarZebListOperations.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <string>
#include <utility>

// Compares like the places at which features are printed: the sets in which one lies, the outermost first, are followed
// by its own age. -1 puts that before the sets that lie beside it.
static std::vector<int> PrintedPlace(const QarSpecObject& feature, const QarSpecObject* root)
{
    // Built from the inside out, then reversed. Feature 7 in set 3 in set 2 gives 7, -1, 3, 2 and
    // a flag, which become flag, 2, 3, -1, 7. The flag is 0 for parameters, so they come first.
    // The loop ends at root, so the feature has to lie below it.
    std::vector<int> place = {feature.PlaceInContainer(), -1};
    for (const QarSpecObject* set = feature.Father(); set != root; set = set->Father())
        place.push_back(set->PlaceInContainer());
    place.push_back(!QarIZebParm_var(&feature));
    std::ranges::reverse(place);
    return place;
}

void ChangedValues::NotePresent()
{
    if (std::exchange(isPresentNoted_, true)) return;
    NoteAll();
    // The result is dropped: the call fills shown_, so that the next Take tells what changed
    // later.
    FindChanged();
}

void ChangedValues::Note(const Features& features)
{
    for (const QarVar<QarSpecObject>& feature : features)
        if (known_.insert(feature).second) noted_.push_back(feature);
}

void ChangedValues::NoteAll()
{
    Features all = {QarSpecObject::Of(root_)};
    for (const auto& [feature, shown] : shown_) all.push_back(shown.feature);
    Note(all);
    // Without known places, FollowPlace takes each printed feature for a new one and goes on to
    // its children, and so down the tree.
    places_.clear();
}

void ChangedValues::FollowPlace(const QarVar<QarSpecObject>& feature)
{
    // True where a feature enters or leaves the printed places: emplace fails for one that is
    // already there, and erase gives 0 for one that wasn't.
    const bool hasChanged =
        IsPrintedPlace(feature, root_) ? places_.emplace(feature, feature).second : places_.erase(feature);
    if (!hasChanged) return;
    const QarIParmPublisher_var publisher = feature; // null for a deleted one, of which all is noted
    QarListValQarISpecObject_var children;
    if (publisher) publisher->GetDirectChildren(nullptr, children);
    for (const QarISpecObject_var& child : children) Note({QarSpecObject::Of(child)});
}

void ChangedValues::NoteListsAround(const QarSpecObject& value)
{
    if (value.IsNull() || !QarZebIsListValue(&value)) return;
    Features lists;
    value.References().ForEach([&](const QarIncomingReferences::Reference& reference) {
        if (QarDuvList::Key().items == reference.key) lists.emplace_back(reference.owner);
    });
    // A list that holds one of these is found in its turn, when that one is reached in the queue.
    Note(lists);
}

// What is compared. Many lists may show the same long text.
static QarUnicodeString DigestOf(const QarISpecObject_var& feature, ListDigests& digests)
{
    const QarIZebParm_var parameter = feature;
    const QarIList_var list = parameter ? ListIn(parameter) : QarIList_var();
    return list ? QarUnicodeString(std::to_string(digests.Of(list))) : PrintedValue(feature);
}

bool ChangedValues::HasChanged(const QarVar<QarSpecObject>& feature, ListDigests& digests)
{
    if (!IsPrinted(feature, root_)) {
        // Forgotten, so that it counts as new when it is printed again. That it vanished isn't
        // reported.
        shown_.erase(feature);
        return false;
    }
    const QarUnicodeString value = DigestOf(feature, digests);
    const auto [known, isNew] = shown_.try_emplace(feature, Shown{feature, value});
    // For a new one, both sides are equal, so isNew has to tell.
    return std::exchange(known->second.value, value) != value || isNew;
}

ChangedValues::Features ChangedValues::FindChanged()
{
    Features changed;
    ListDigests digests;
    // By index, and with a copy of the element, as the steps below may append to noted_ and so
    // move what it holds.
    for (std::size_t i = 0; i < noted_.size(); ++i) {
        const QarVar<QarSpecObject> feature = noted_[i];
        FollowPlace(feature); // which may note more, as does this:
        NoteListsAround(*feature);
        if (HasChanged(feature, digests)) changed.push_back(feature);
    }
    noted_.clear();
    known_.clear();
    return changed;
}

std::vector<QarISpecObject_var> ChangedValues::Take()
{
    std::multimap<std::vector<int>, QarISpecObject_var> inOrder;
    for (const QarVar<QarSpecObject>& feature : FindChanged())
        inOrder.emplace(PrintedPlace(*feature, QarSpecObject::Of(root_)), feature);
    const auto features = std::views::values(inOrder);
    return {features.begin(), features.end()};
}
