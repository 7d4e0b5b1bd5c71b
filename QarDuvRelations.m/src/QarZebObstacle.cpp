#include "QarZebObstacle.h"

#include "QarIJuxAction.h"
#include "QarZebDrivers.h"
#include "QarZebRelationNeighbours.h"
#include "QarZebRunningText.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>
#include <unordered_set>

std::optional<QarZebObstacle> QarZebObstacle::Find(QarZebRelation& relation)
{
    const std::optional<QarZebObstacle> obstacle = FindAtOutputs(relation);
    return obstacle ? obstacle : FindLoop(relation);
}

// At the outputs

std::optional<QarZebObstacle> QarZebObstacle::FindAtOutputs(QarZebRelation& relation)
{
    if (const QarListValQarBaseUnknown_var taken = relation.OutputsOfOthers(); taken.Size()) {
        QarZebObstacle conflict(relation, QarJUXDuvLoopDetected::Conflict);
        for (const QarIZebParm_var output : taken)
            if (const QarZebRelation_var driver = QarZebDriverOf(*output)) conflict.others_.push_back(driver);
        conflict.outputs_ = taken;
        return conflict;
    }
    if (QarIZebParm_var valuated; !TestParmsNotValuatedByNaming(relation, valuated)) {
        QarZebObstacle measured(relation, QarJUXDuvLoopDetected::MeasuredConstraint);
        measured.outputs_ = {valuated};
        return measured;
    }
    if (!TestActivityNotValuatedByRelationItself(relation))
        return QarZebObstacle(relation, QarJUXDuvLoopDetected::SelfActivity);
    return {};
}

int QarZebObstacle::TestParmsNotValuatedByNaming(const QarZebRelation& relation, QarIZebParm_var& valuated)
{
    for (const QarIZebParm_var output : *relation.OutParameters()) {
        const QarIParmValuator_var valuator = output->Relation();
        if (!valuator || QarIZebRelation_var(valuator)) continue;
        valuated = output;
        return 0;
    }
    return 1;
}

int QarZebObstacle::TestActivityNotValuatedByRelationItself(const QarZebRelation& relation)
{
    return !relation.OutParameters()->Locate(relation.ExistingActivity());
}

// Loops

// Breadth first, so the relation is found that is nearest. A loop through objects is allowed, and one through nothing
// but lists: a rule may read and write the same one.
std::optional<QarZebObstacle> QarZebObstacle::FindLoop(const QarZebRelation& relation)
{
    using Dependents = QarZebRelationNeighbours::Dependents;
    struct Step {
        const QarZebRelation* relation;
        bool isThroughValue;
        std::size_t from = 0; // which step
    };

    std::vector<Step> steps{{&relation, false}};
    std::unordered_set<const QarZebRelation*> known[2];
    for (std::size_t i = 0; i < steps.size(); ++i) {
        const auto [last, wasThroughValue, from] = steps[i];
        Dependents dependents(*last, QarZebRelationNeighbours::Switches::GiveWay);
        while (const QarZebRelation* next = dependents.Next()) {
            if (dependents.TiedBy() == Dependents::Tie::Object) continue;
            if (next == last && dependents.IsThroughOwnList()) continue; // where it puts what it computes
            const bool callsAfterwards = dependents.IsThroughCall() && !last->ComputesOutput();
            if (next == last && callsAfterwards) continue; // what it has set is what the law reads
            const bool isThroughValue = wasThroughValue || dependents.TiedBy() == Dependents::Tie::Value;
            if (next == &relation && isThroughValue) {
                QarZebObstacle loop(relation, QarJUXDuvLoopDetected::Loop);
                loop.others_ = {last};
                for (std::size_t step = from; step; step = steps[step].from)
                    loop.others_.push_back(steps[step].relation);
                return loop;
            }
            const bool mayLead = next->IsActivated() && !QarIJuxAction_var(next);
            if (mayLead && known[isThroughValue].insert(next).second) steps.push_back({next, isThroughValue, i});
        }
    }
    return {};
}

// What to do about it

void QarZebObstacle::Raise() const
{
    QarJUXDuvLoopDetected error(QarIZebRelation_var(relation_), kind_,
                                others_.empty() ? QarZebRelation_var() : others_.front());
    error.SetAlreadyValuatedParameters(outputs_);
    error.Throw();
}

// The others may still be switched off by a relation that waits for its turn, or has it now.
bool QarZebObstacle::MayGo() const
{
    return std::ranges::any_of(others_, [&](const QarZebRelation_var& other) {
        return other != relation_ && QarZebWaitingRelations::MayChange(other->ExistingActivity());
    });
}

// A formula that computes the activity has no later statement.
bool QarZebObstacle::MayGoWithText() const
{
    const auto isOther = [&](const QarZebRelation_var& other) { return other != relation_; };
    const QarZebRelation* running = QarZebRelation::OfRunningText();
    const bool goesOn = QarZebRunningText::Innermost() && !(running && running->ComputesOutput());
    return goesOn && std::ranges::any_of(others_, isOther);
}

void QarZebObstacle::SwitchOthers() const
{
    for (const QarZebRelation_var& other : others_)
        QarZebWaitingRelations::RunThoseLeadingTo(other->ExistingActivity());
}
