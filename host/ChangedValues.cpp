#include "ChangedValues.h"

#include "PrintedFeature.h"
#include "QarIZebParm.h"

#include <algorithm>
#include <utility>

ChangedValues::ChangedValues(const QarISpecObject_var& root) : root_(root)
{
    for (const QarISpecObject_var& feature : FindPrinted(root))
        shown_[QarSpecObject::Of(feature)] = PrintedValue(feature);
}

void ChangedValues::Note(const Features& features)
{
    for (const QarVar<QarSpecObject>& feature : features) {
        const Place place(feature->PlaceInContainer(), feature);
        if (feature->IsNull() && !shown_.contains(feature))
            noted_.erase(place); // came and went unseen
        else
            noted_.emplace(place, feature);
    }
}

std::vector<QarISpecObject_var> ChangedValues::Take()
{
    std::vector<QarISpecObject_var> changed;
    for (const auto& [place, feature] : std::exchange(noted_, {})) {
        if (!IsPrinted(feature, root_)) {
            shown_.erase(feature);
            continue;
        }
        const QarUnicodeString value = PrintedValue(feature);
        const auto [known, isNew] = shown_.try_emplace(feature, value);
        if (!isNew && known->second == value) continue;
        known->second = value;
        changed.push_back(feature);
    }
    std::ranges::stable_partition(changed, [](const QarIZebParm_var& parameter) { return !!parameter; });
    return changed;
}
