#include "QarZebRefusals.h"

#include "QarIJuxAction.h"
#include "QarIZebRelation.h"
#include "QarSwitchGuard.h"
#include "QarSysWeakRef.h"
#include "QarZebRunningText.h"

#include <algorithm>
#include <utility>

namespace
{
std::vector<QarZebRefusals::Refusal>& Untold()
{
    static auto& untold = *new std::vector<QarZebRefusals::Refusal>;
    return untold;
}

std::vector<QarBaseUnknown_WR>& Interrupted()
{
    static auto& interrupted = *new std::vector<QarBaseUnknown_WR>;
    return interrupted;
}

// The relation that follows its inputs, and so has started all that runs now. Null when the user has called it.
QarIZebRelation_var OutermostRelation()
{
    const auto* text = QarZebRunningText::Outermost();
    const bool follows = text && !text->IsCalled();
    const QarIZebRelation_var relation = follows ? QarBaseUnknown_var(&text->Object()) : NULL_var;
    return QarIJuxAction_var(relation) ? NULL_var : relation;
}
} // namespace

void QarZebRefusals::Note(const Refusal& refusal)
{
    constexpr std::size_t most = 1000; // a host may never ask for them

    if (Untold().size() < most && !std::ranges::count(Untold(), refusal)) Untold().push_back(refusal);
    const QarIZebRelation_var relation = OutermostRelation();
    const auto isGoneOrKnown = [&](const QarBaseUnknown_WR& other) {
        return !other.GetComponent() || relation == QarBaseUnknown_var(other.GetComponent());
    };
    std::erase_if(Interrupted(), isGoneOrKnown);
    if (relation) Interrupted().emplace_back(relation);
}

std::vector<QarZebRefusals::Refusal> QarZebRefusals::Take() { return std::exchange(Untold(), {}); }

void QarZebRefusals::MakeUp()
{
    std::vector<QarIZebRelation_var> relations;
    for (const QarBaseUnknown_WR& each : std::exchange(Interrupted(), {}))
        if (const QarIZebRelation_var relation = each.GetComponent(); relation && relation->IsActivated())
            relations.push_back(relation);
    {
        const QarSwitchGuard notYet(QarRelEvaluation, 0); // or a script that fails would run twice
        for (const QarIZebRelation_var& relation : relations) relation->SetNotUpdated(NULL_var);
    }
    for (const QarIZebRelation_var& relation : relations)
        if (!relation->IsUpdated()) relation->Evaluate(); // else one before has evaluated it
}
