/*
 * Puts off the restoring of a changed reaction until the innermost running text has ended, then
 * restores it unless it has been deleted, and reports a failure instead of passing it on.
 */
#include "QarZebReactionChange.h"

#include "QarIParmRestore.h"
#include "QarISpecObject.h"
#include "QarZebReportFailure.h"
#include "QarZebRunningText.h"

static void Restore(const QarIJuxReaction_var& reaction)
{
    const QarISpecObject_var feature = reaction;
    if (!feature || feature->IsNull()) return; // the text has deleted it, too
    try {
        QarIParmRestore_var(reaction)->Restore();
    } catch (...) {
        QarZebReportFailure(reaction);
    }
}

void QarZebFollowReactionChange(const QarIJuxReaction_var& reaction)
{
    // Captures the handle by value, as the call may come after this function has returned.
    QarZebRunningText::AfterInnermost([reaction] { Restore(reaction); });
}
