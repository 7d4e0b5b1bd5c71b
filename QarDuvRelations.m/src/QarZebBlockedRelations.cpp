/*
 * Holds the relations that wait to become active in one list for the whole process. Add appends to
 * it and asks for EndText after the innermost running text; EndText then calls TryAgain, which
 * takes them all out. One that is still blocked stays known only if it is added again.
 */
#include "QarZebBlockedRelations.h"

#include "QarIZebInst.h"
#include "QarOneChange.h"
#include "QarZebRelation.h"
#include "QarZebReportFailure.h"
#include "QarZebRunningText.h"
#include "QarZebWaitingRelations.h"

#include <utility>
#include <vector>

static std::vector<QarVar<QarZebRelation>>& Blocked()
{
    // Never destroyed, so that it can still be used while other static objects are being destroyed
    // at exit.
    static auto& blocked = *new std::vector<QarVar<QarZebRelation>>;
    return blocked;
}

static void EndText()
{
    try {
        const QarOneChange untilAllAreSwitched;
        QarZebBlockedRelations::TryAgain();
    } catch (...) {
        QarZebReportFailure(NULL_var);
    }
}

void QarZebBlockedRelations::Add(QarZebRelation& relation)
{
    Blocked().emplace_back(&relation);
    QarZebRunningText::AfterInnermost(&EndText);
}

void QarZebBlockedRelations::Drop(const QarZebRelation& relation)
{
    std::erase_if(Blocked(), [&](const QarVar<QarZebRelation>& blocked) { return &*blocked == &relation; });
}

// A rule has set the activity itself, so that only a turn is missing. Actions and scripts haven't yet.
void QarZebBlockedRelations::TryAgain()
{
    // The list is emptied before the loop, since Activate may lead back to Add or Drop, which
    // would otherwise change the vector while it is being walked.
    for (const QarVar<QarZebRelation>& relation : std::exchange(Blocked(), {})) {
        const QarIZebParm_var activity = relation->ActivityFacet();
        if (!activity) continue; // deleted meanwhile
        if (activity->IsSet() && activity->Value()->AsBoolean())
            QarZebWaitingRelations::Add(*relation);
        else if (relation->MaySwitchOn())
            relation->Activate();
    }
}
