#include "ChangedValues.h"

#include "PrintedFeature.h"
#include "QarIZebParm.h"

#include <algorithm>
#include <utility>

void ChangedValues::NotePresent()
{
    if (std::exchange(isPresentNoted_, true)) return;
    for (const QarISpecObject_var& feature : FindPrinted(root_)) {
        QarSpecObject* printed = QarSpecObject::Of(feature);
        shown_[printed] = {printed, PrintedValue(feature)};
    }
}

void ChangedValues::Note(const Features& features)
{
    for (const QarVar<QarSpecObject>& feature : features)
        if (known_.insert(feature).second) noted_.push_back(feature);
}

void ChangedValues::NoteAll()
{
    Features all;
    for (const auto& [feature, shown] : shown_) all.push_back(shown.feature);
    for (const QarISpecObject_var& feature : FindPrinted(root_)) all.emplace_back(QarSpecObject::Of(feature));
    Note(all);
}

std::vector<QarISpecObject_var> ChangedValues::Take()
{
    std::vector<QarISpecObject_var> changed;
    std::ranges::sort(noted_, {}, [](const QarVar<QarSpecObject>& feature) {
        return std::pair(feature->PlaceInContainer(), feature->Identity()); // several containers have the same places
    });
    known_.clear();
    for (const QarVar<QarSpecObject>& feature : std::exchange(noted_, {})) {
        if (!IsPrinted(feature, root_)) {
            shown_.erase(feature);
            continue;
        }
        const QarUnicodeString value = PrintedValue(feature);
        const auto [known, isNew] = shown_.try_emplace(feature, Shown{feature, value});
        if (!isNew && known->second.value == value) continue;
        known->second.value = value;
        changed.push_back(feature);
    }
    std::ranges::stable_partition(changed, [](const QarIZebParm_var& parameter) { return !!parameter; });
    return changed;
}
