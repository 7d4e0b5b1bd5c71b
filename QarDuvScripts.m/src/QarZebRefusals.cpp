/*
 * Keeps two lists for the whole process: refusals not taken yet, and weak references to the
 * relations at work when one was noted. Note fills both, Take empties the first, and MakeUp
 * empties the second to evaluate its relations again.
 */
#include "QarZebRefusals.h"

#include "QarSwitchGuard.h"
#include "QarSysWeakRef.h"
#include "QarZebRelation.h"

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
} // namespace

void QarZebRefusals::Note(const Refusal& refusal)
{
    constexpr std::size_t most = 1000; // a host may never ask for them

    // A duplicate, or one beyond the limit, is dropped, but the relation is still remembered
    // below.
    if (Untold().size() < most && !std::ranges::count(Untold(), refusal)) Untold().push_back(refusal);
    const QarZebRelation_var relation = QarZebRelation::AtWork();
    const auto isGoneOrKnown = [&](const QarBaseUnknown_WR& other) {
        return !other.GetComponent() || relation == QarZebRelation_var(other.GetComponent());
    };
    // Dropping the relation's earlier entry before it is appended again keeps it listed once, at
    // the place of its last refusal.
    std::erase_if(Interrupted(), isGoneOrKnown);
    if (!relation) return;
    relation->NoteInterruption();
    Interrupted().emplace_back(relation);
}

std::vector<QarZebRefusals::Refusal> QarZebRefusals::Take() { return std::exchange(Untold(), {}); }

void QarZebRefusals::MakeUp()
{
    std::vector<QarZebRelation_var> relations;
    // Emptied before anything runs, so a relation refused again meanwhile waits for the next call.
    for (const QarBaseUnknown_WR& each : std::exchange(Interrupted(), {}))
        if (const QarZebRelation_var relation = each.GetComponent(); relation && relation->MayRunAgain())
            relations.push_back(relation);
    {
        const QarSwitchGuard notYet(QarRelEvaluation, 0); // or a script that fails would run twice
        for (const QarZebRelation_var& relation : relations) relation->SetNotUpdated(NULL_var);
    }
    for (const QarZebRelation_var& relation : relations)
        if (!relation->IsUpdated()) relation->Evaluate(); // else one before has evaluated it
}
