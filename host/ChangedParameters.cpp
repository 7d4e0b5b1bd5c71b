/*
 * Compares what parameters show now with what they showed before: Note collects features, and Take
 * goes through them in the order of their places and empties the collection.
 */
#include "ChangedParameters.h"

#include "ParameterText.h"

#include <utility>

void ChangedParameters::Add(const QarIZebParm_var& parameter)
{
    shown_[QarSpecObject::Of(parameter)] = ShowValue(parameter);
}

void ChangedParameters::Note(const Features& features)
{
    for (const QarVar<QarSpecObject>& feature : features)
        noted_.emplace(Place(feature->PlaceInContainer(), feature), feature);
}

std::vector<QarIZebParm_var> ChangedParameters::Take(const QarISpecObject_var& root)
{
    std::vector<QarIZebParm_var> changed;
    for (const auto& [place, feature] : std::exchange(noted_, {})) {
        const QarIZebParm_var parameter = feature->GetFather() == root ? feature : NULL_var;
        if (!parameter) {
            // Forgotten, so that it counts as new if it comes back under the root.
            shown_.erase(feature);
            continue;
        }
        const QarUnicodeString value = ShowValue(parameter);
        const auto [known, isNew] = shown_.try_emplace(feature, value);
        // try_emplace leaves a known value as it was, so this compares with the earlier one.
        if (!isNew && known->second == value) continue;
        known->second = value;
        changed.push_back(parameter);
    }
    return changed;
}
