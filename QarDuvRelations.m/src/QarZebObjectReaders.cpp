/*
 * Finds the relations that read a changed object and sees to it that they are evaluated again.
 * Follow collects them in Waiting, and EndStep passes them on to QarZebWaitingRelations, round
 * after round, as long as reactions bring new ones. The flag evaluation_.isReader tells that a
 * relation still awaits its turn, so whoever takes one off the list has to clear it. During an
 * update or a trial, relations are only marked and not collected.
 */
#include "QarZebObjectReaders.h"

#include "QarDocumentServices.h"
#include "QarEventTable.h"
#include "QarIList.h"
#include "QarIProxyObject.h"
#include "QarIZebSheet.h"
#include "QarOneChange.h"
#include "QarSpecUpdate.h"
#include "QarTrial.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebLinkedRelations.h"
#include "QarZebParmServices.h"
#include "QarZebRelation.h"
#include "QarZebRunningText.h"
#include "QarZebSpecKeys.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>

// Exists for its initializer, which installs the hooks when the program's static objects are set
// up; the value has no meaning.
[[maybe_unused]] static const bool handedOver = [] {
    QarDocumentServices::SetStepHook(&QarZebObjectReaders::EndStep);
    QarZebSetReadersHook(&QarZebObjectReaders::Follow);
    QarZebFoundObjects::SetRuleTest([](const QarSpecObject& rule) {
        const auto* relation = static_cast<const QarZebRelation*>(rule.FindInterface(IID_QarZebRelation));
        return relation && relation->IsRepeatable();
    });
    return true;
}();

std::vector<QarVar<QarZebRelation>>& QarZebObjectReaders::Waiting()
{
    // Never deleted, so that no handle in it is released while the program's static objects are
    // being destroyed.
    static auto& waiting = *new std::vector<QarVar<QarZebRelation>>;
    return waiting;
}

static bool IsCalled(const QarSpecObject& feature)
{
    const auto* relation = static_cast<const QarZebRelation*>(feature.FindInterface(IID_QarZebRelation));
    return relation && relation->IsCalled();
}

// Visits the relations that read the changed object, and those that call a law or an action among these. `isConcerned`
// is only asked about relations that name the object itself.
template <class Test, class Visitor>
void QarZebObjectReaders::ForEach(const QarSpecObject& changed, QarZebNews news, Test isConcerned, Visitor visit)
{
    // Grows during the loop, which therefore goes by index: element 0 is the changed object, the
    // others are called relations whose callers are still to be visited. No owner is added twice,
    // so relations that call each other in a circle come to an end.
    std::vector<QarVar<QarSpecObject>> reached{const_cast<QarSpecObject*>(&changed)};
    for (std::size_t i = 0; i < reached.size(); ++i) {
        // Callers' readers are always notified, but those of the changed object itself only from
        // Content upwards.
        if (i || news >= QarZebNews::Content) QarEventTable::Dispatch(reached[i], QarZebNewsEvent, nullptr);
        const bool isCalled = IsCalled(*reached[i]);
        const auto tell = [&](const QarVar<QarSpecObject>& owner) {
            if (QarZebRunningText::Changes(*owner)) return;
            const QarZebRelation_var reader = owner;
            if (!reader) return owner->SetUpToDate(0);
            if (!i && !isConcerned(*reader)) return;
            visit(*reader, isCalled);
            // Does not depend on what the visitor decided, so callers are reached even through a
            // relation that need not follow. A reader with several references may be visited more
            // than once, which visitors have to bear.
            if (reader->IsCalled() && !std::ranges::count(reached, owner)) reached.push_back(owner);
        };
        const auto look = [&](const QarIncomingReferences::Reference& reference) {
            if (reference.key == QARZEB_SPECKEY_relparamin) tell(reference.owner);
        };
        const QarIncomingReferences& references = reached[i]->References();
        if (i || news == QarZebNews::Text)
            references.ForEach(look);
        else // passes those that only fill a list, which may be many
            references.ForEach(QarIncomingReferences::Reader, [&](const QarIncomingReferences::Reference& reference) {
                look(reference);
                return true;
            });
        for (const QarZebRelation* reader : QarZebLinkedRelations::ReadersOf(reached[i])) tell(reader->feature_);
    }
}

void QarZebObjectReaders::AddCallers(const QarSpecObject& called, const QarIZebParm_var& changed)
{
    const QarIList_var list = QarZebExprServices::ObjectIn(changed); // which may have other items
    const auto isConcerned = [](const QarZebRelation&) { return true; };
    // Passing Text makes ForEach look at all references of the called relation, not only at those
    // kept as Reader.
    ForEach(called, QarZebNews::Text, isConcerned, [&](QarZebRelation& caller, bool) {
        if (!caller.MustFollow(NULL_var, 0)) return;
        // With other items in the list, the caller may depend on other relations than before, so
        // its place is determined anew.
        if (list) QarZebWaitingRelations::FindPlaceLater(caller);
        QarZebWaitingRelations::Add(caller);
    });
}

void QarZebObjectReaders::Follow(const QarSpecObject& changed, QarZebNews news)
{
    if (changed.FindInterface(IID_QarIZebSheet)) return QarZebMarkReaders(&changed); // or rules overwrite its cells
    const QarISpecObject_var target = QarTargetOf<QarISpecObject>(const_cast<QarSpecObject*>(&changed));
    const QarSpecObject& read = target ? *QarSpecObject::Of(target) : changed; // relations know what a proxy stands for
    const auto isConcerned = [&](const QarZebRelation& reader) {
        // Asked first, because a relation that only fills the object would otherwise be set off by
        // its own result.
        if (reader.OnlyFills(read)) return false;
        const bool mayHaveFoundIt = reader.WaitsForUpdate() && reader.IsRepeatable(); // in the changed list
        return mayHaveFoundIt || reader.UseOf(read).IsConcernedBy(news);
    };
    ForEach(changed, news, isConcerned, [&](QarZebRelation& reader, bool isCaller) {
        // Comes before the test below, so that the mistake is forgotten even where the relation
        // doesn't have to follow.
        if (isCaller && news == QarZebNews::Text) reader.ForgetUnitMistake();
        if (!reader.MustFollow(NULL_var, 0)) return;
        if (isCaller) QarZebWaitingRelations::FindPlaceLater(reader); // a new text may read something else
        if (QarSpecUpdate::IsUnderWay() || QarTrial::IsUnderWay())    // which go on with those that they need
            return reader.IsRepeatable() ? QarSpecUpdate::MarkAgain(*reader.feature_) : reader.SetOutdated();
        // Sets the flag and tells whether it was clear, which keeps a relation that still awaits
        // its turn from being listed again.
        const bool isNew = !std::exchange(reader.evaluation_.isReader, true);
        const bool areOthersRunning = QarZebWaitingRelations::AreRunning();
        // A new text, or a change made while relations are running, is queued at once. Other
        // changes wait for the end of the step, so that several of them lead to one evaluation.
        if (news == QarZebNews::Text || areOthersRunning) QarZebWaitingRelations::Add(reader);
        if (isNew && !areOthersRunning) Waiting().emplace_back(&reader);
    });
}

// Reactions may change further objects. Readers that go on without end are left to the next update.
void QarZebObjectReaders::EndStep(const QarDocument* dropped)
{
    constexpr int mostRounds = 20;

    if (dropped) return Forget(*dropped);
    if (QarZebWaitingRelations::AreRunning()) return;
    // Rounds 0 to 19 evaluate the readers. From round 20 on they are only set outdated, which ends
    // a circle of relations that keep changing each other's input.
    for (int round = 0; !Waiting().empty(); ++round) {
        // The list is emptied before the loop, since Follow may append to it meanwhile and would
        // invalidate the iteration.
        for (const QarVar<QarZebRelation>& reader : std::exchange(Waiting(), {})) {
            if (!std::exchange(reader->evaluation_.isReader, false)) continue; // it had its turn since then
            round < mostRounds ? QarZebWaitingRelations::Add(*reader) : reader->SetOutdated();
        }
        QarOneChange::Follow();
    }
}

void QarZebObjectReaders::Forget(const QarDocument& dropped)
{
    std::erase_if(Waiting(), [&](const QarVar<QarZebRelation>& reader) {
        const bool isInIt = QarZebParmServices::GetDocument(reader) == &dropped;
        // With the flag left set, Follow would take the relation for one already listed and not
        // collect it again.
        if (isInIt) reader->evaluation_.isReader = false;
        return isInIt;
    });
}
