/*
 * Keeps the relations that wait for their turn in a heap by place number and runs them, the lowest
 * place first, until none is left. Add and its variants mark a relation and enter it; Run, called
 * after a change, lets RunAll empty the heap through TakeFirst and HaveTurn. RunThoseLeadingTo
 * runs ahead of that only what one parameter depends on. The flag isWaiting decides whether a
 * relation waits: heap entries may be outdated, and are dropped when they come to the front.
 */
#include "QarZebWaitingRelations.h"

#include "QarCheckPopup.h"
#include "QarDocumentServices.h"
#include "QarMemoryReserve.h"
#include "QarSpecUpdate.h"
#include "QarTrial.h"
#include "QarZebCheckManager.h"
#include "QarZebContext.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebObjectReaders.h"
#include "QarZebReactionRow.h"
#include "QarZebRelationOrder.h"
#include "QarZebReportCycle.h"
#include "QarZebReportFailure.h"
#include "QarZebRunningText.h"
#include "QarZebSetting.h"

#include <algorithm>

namespace
{
// More in one run are only needed by relations that depend on themselves.
constexpr unsigned mostTurns = 20;

// Initialised for its side effect: the hooks are set during static initialisation, without a call
// from elsewhere.
[[maybe_unused]] const bool handedOver = [] {
    QarDocumentServices::SetChangeHook(&QarZebWaitingRelations::Run);
    QarDocumentServices::SetReadingHook(&QarZebWaitingRelations::RunBefore);
    QarSpecUpdate::SetMisfitHook(&QarZebWaitingRelations::AddAll);
    return true;
}();
} // namespace

std::vector<QarZebWaitingRelations::Entry>& QarZebWaitingRelations::Waiting()
{
    static auto& waiting = *new std::vector<Entry>;
    return waiting;
}

std::vector<QarVar<QarZebRelation>>& QarZebWaitingRelations::Misplaced()
{
    static auto& misplaced = *new std::vector<QarVar<QarZebRelation>>;
    return misplaced;
}

void QarZebWaitingRelations::FindPlaceLater(QarZebRelation& relation)
{
    // The flag keeps a relation from being listed twice. FindPlaces clears it before the relation
    // takes its place, so that it can be listed again from within that step.
    if (!std::exchange(relation.place_.hasOtherItems, true)) Misplaced().emplace_back(&relation);
}

void QarZebWaitingRelations::Add(QarZebRelation& relation)
{
    AddForInput(relation);
    relation.evaluation_.hasNews = true;
}

void QarZebWaitingRelations::AddForInput(QarZebRelation& relation)
{
    areAnyNew_ = true;
    if (relation.evaluation_.isUnderWay) relation.NoteChangeMeanwhile(); // made by who hears of it
    QarZebReactionRow::NoteWaiting(relation);
    // One that already waits has its entry. The steps above come first because they matter for
    // each change, not just for the first one.
    if (std::exchange(relation.evaluation_.isWaiting, true)) return;
    // FindDoubts doesn't search again while its result counts as known, so a newcomer has to
    // spread its doubt here.
    if (areDoubtsKnown_) [[unlikely]]
        Doubt(relation);
    Enter(relation);
}

void QarZebWaitingRelations::AddAll(const std::vector<QarSpecObject*>& features)
{
    for (const QarZebRelation_var relation : features)
        if (relation) AddUnlessFollowed(*relation);
}

void QarZebWaitingRelations::AddUnlessFollowed(QarZebRelation& relation)
{
    // Has to come before Add, which sets isWaiting.
    if (!relation.evaluation_.isWaiting) relation.evaluation_.mayHaveFollowed = true;
    Add(relation);
    if (relation.IsCalled()) QarZebObjectReaders::AddCallers(*relation.feature_, NULL_var);
}

void QarZebWaitingRelations::Enter(QarZebRelation& relation)
{
    Waiting().push_back({relation.place_.number, &relation});
    // With std::greater the lowest number is in front: of the places 7, 3 and 5, the 3 comes
    // first.
    std::ranges::push_heap(Waiting(), std::greater(), &Entry::number);
}

void QarZebWaitingRelations::NotePlace(QarZebRelation& relation)
{
    if (!relation.evaluation_.isWaiting) return;
    const QarMemoryReserve forTheRow(std::nothrow); // the order is being changed
    // The former entry stays in the heap. If the place goes from 4 to 9, the entry with 4 is no
    // longer valid and the one with 9 counts.
    Enter(relation);
}

void QarZebWaitingRelations::NoteNeighbours(const QarZebRelation& relation)
{
    if (areDoubtsKnown_) Doubt(relation);
}

// In the order of the document, whatever was typed before: of those that close a loop, the first one gives way.
void QarZebWaitingRelations::FindPlaces()
{
    // Taken out as a whole, so that relations listed while others take their places go to a new
    // list and don't disturb this loop.
    std::vector<QarVar<QarZebRelation>> misplaced = std::exchange(Misplaced(), {});
    std::ranges::stable_sort(misplaced, {}, [](const QarVar<QarZebRelation>& relation) {
        return relation->feature_ ? relation->feature_->PlaceInContainer() : 0;
    });
    for (const QarVar<QarZebRelation>& relation : misplaced) {
        relation->place_.hasOtherItems = false;
        relation->TakePlaceAnew();
    }
}

// The result points into the heap, so it holds only until the next entry is added or dropped.
const QarZebWaitingRelations::Entry* QarZebWaitingRelations::First()
{
    if (!Misplaced().empty()) FindPlaces();
    QarZebRelationOrder::Improve();
    std::vector<Entry>& waiting = Waiting();
    const auto dropPast = [&] {
        while (!waiting.empty() && !waiting.front().IsValid()) DropFirst();
    };
    dropPast();
    // A single entry needs no order. With two or more, the document is followed once, until Run
    // resets the flag; as this may change places, outdated entries are dropped a second time.
    if (waiting.size() > 1 && !std::exchange(isOrderKnown_, true)) {
        QarZebRelationOrder::FollowDocument();
        dropPast();
    }
    return waiting.empty() ? nullptr : &waiting.front();
}

// False when the relation has had its turn meanwhile, or has got another place, for which there is another entry.
bool QarZebWaitingRelations::Entry::IsValid() const
{
    const std::uint64_t present = relation->place_.number;
    // A present place of 0 fits any entry, so a waiting relation that has no place at the moment
    // isn't lost.
    return relation->evaluation_.isWaiting && (!present || present == number);
}

QarVar<QarZebRelation> QarZebWaitingRelations::DropFirst()
{
    std::ranges::pop_heap(Waiting(), std::greater(), &Entry::number);
    QarVar<QarZebRelation> first = std::move(Waiting().back().relation);
    Waiting().pop_back();
    return first;
}

QarVar<QarZebRelation> QarZebWaitingRelations::TakeFirst()
{
    const QarMemoryReserve forTheOrder;
    return First() ? DropFirst() : NULL_var;
}

void QarZebWaitingRelations::Run()
{
    // A change made by a relation during the run ends up here again. What it adds is taken by the
    // loop that is already going.
    if (isRunning_) return;
    try {
        if (!Waiting().empty() || !Misplaced().empty()) RunAll();
        QarCheckPopup::GetWaitingPopups();
        QarSpecUpdate::SetWaitingMarks(); // of those that didn't follow
        QarZebReactionRow::Run();
        if (QarZebCheckManager* checks = QarZebCheckManager::GetCheckManager()) checks->FollowMarks();
    } catch (...) { // the change ends in a destructor; those that still wait have their turn after the next one
        QarZebReportFailure(NULL_var);
    }
    isOrderKnown_ = false;
}

void QarZebWaitingRelations::RunAll()
{
    const QarZebSetting running(isRunning_, true);
    // A new number makes the turn counts of all relations outdated at once; HasHadTooMany resets
    // each when it meets it.
    ++run_;
    while (const QarVar<QarZebRelation> next = TakeFirst())
        if (!HasHadTooMany(*next)) HaveTurn(*next);
    // Nothing waits any more, so the doubts found during this run no longer hold.
    areAnyNew_ = areDoubtsKnown_ = false;
}

void QarZebWaitingRelations::HaveTurn(QarZebRelation& relation)
{
    const QarZebSetting noneIsNew(areAnyNew_, false);
    const QarZebReactionRow::Turn turn(relation);
    // A failure is reported for its own relation, and the others still have their turns.
    try {
        relation.HaveTurn();
    } catch (...) {
        QarZebReportFailure(&relation);
    }
}

// Tells whether to stop a relation that keeps coming back. With 3 changed lists the limit is 20 +
// 3 = 23: a program is stopped at turn 24, any other relation gets turn 24 as well and is stopped
// at turn 25.
bool QarZebWaitingRelations::HasHadTooMany(QarZebRelation& relation)
{
    if (std::exchange(relation.run_, run_) != run_) relation.turns_ = 0;
    if (++relation.turns_ <= mostTurns) return false;
    const unsigned most = mostTurns + relation.ChangedLists().Size(); // each of which another one may empty
    if (relation.turns_ <= most) return false;
    const bool isProgram = QarZebExprServices::IsKind(relation.Type(), QarZebContext::RelationExpPgType);
    if (!isProgram && relation.turns_ == most + 1) return false; // follows the last change of a program
    // Without the flag, entries of this relation that are still in the heap are no longer valid,
    // so it rests until it is added again.
    relation.evaluation_.isWaiting = relation.evaluation_.isOutdatedAgain = false;
    const bool isReader = std::exchange(relation.evaluation_.isReader, false),
               appends = relation.evaluation_.hasAppended;
    if (isReader && !appends) {
        relation.SetOutdated(); // the next update tells that they change each other
        return true;
    }
    if (appends) relation.GiveUpAppending();
    QarZebReportCycle(&relation);
    return true;
}

// Outside a run the answer is false, even if relations wait. One that is under way counts, since
// it may not have written yet.
bool QarZebWaitingRelations::MayChange(const QarIZebParm_var& parameter)
{
    if (!parameter || !isRunning_) return false;
    const QarZebRelationNeighbours::Drivers drivers(parameter);
    return std::ranges::any_of(QarZebRelationOrder::LeadingTo(drivers), [](const auto& relation) {
        return relation->evaluation_.isWaiting || relation->evaluation_.isUnderWay;
    });
}

// Those that it leads to are in doubt, too.
void QarZebWaitingRelations::Doubt(const QarZebRelation& relation)
{
    // The stamp replaces a set of visited relations: raising search_ makes all former stamps void
    // without touching them. The count in doubts_ lets Settle see whether new doubts have come up.
    const auto isNew = [](const QarZebRelation& next) {
        if (std::exchange(next.doubtedIn_, search_) == search_) return false;
        ++doubts_;
        return true;
    };
    isNew(relation);
    QarZebRelationOrder::FollowThoseBehind(relation, isNew);
}

bool QarZebWaitingRelations::IsInDoubt(const QarZebRelation& relation)
{
    return relation.evaluation_.isWaiting || relation.doubtedIn_ == search_;
}

void QarZebWaitingRelations::FindDoubts()
{
    if (std::exchange(areDoubtsKnown_, true)) return;
    ++search_;
    // The heap may still hold entries of relations that have had their turn; these cast no doubt.
    for (const Entry& entry : Waiting())
        if (entry.relation->evaluation_.isWaiting) Doubt(*entry.relation);
}

// An update has brought all that a relation may find up to date, but for what depends on the relation itself. That has
// its turn once this one has computed its result.
static bool IsFoundInUpdate()
{
    const QarZebRelation* relation =
        QarZebFoundObjects::Search::IsUnderWay() && QarSpecUpdate::IsUnderWay() ? QarZebRelation::AtWork() : nullptr;
    return relation && relation->IsRepeatable();
}

void QarZebWaitingRelations::RunThoseLeadingTo(const QarIZebParm_var& parameter)
{
    if (!parameter || Waiting().empty() || QarTrial::IsUnderWay()) return;
    const QarZebRelation* reader = QarZebRelation::OfRunningText();
    const bool isOnlyFilled = reader && reader->OnlyFillsInput(parameter);
    if (isOnlyFilled || IsFoundInUpdate()) return;
    const bool mayBeLedTo = QarISpecObject_var(parameter) || QarZebExprServices::ObjectIn(parameter);
    if (!mayBeLedTo) return;
    // Each round may switch on further relations. The limit ends this for those that keep doing
    // so, and the parameter is then read as it is.
    for (unsigned turn = 0; turn < mostTurns && !Settle(parameter); ++turn) {
    }
}

// False when those that had their turn have switched on others, which may wait for further ones.
bool QarZebWaitingRelations::Settle(const QarIZebParm_var& parameter)
{
    const Entry* first = First();
    const QarZebRelationNeighbours::Drivers drivers(parameter);
    // No waiting relation has a lower place than the first one. If nothing that drives the
    // parameter lies behind it, none of them can lead there, and the search below is spared.
    if (!first || !QarZebRelationOrder::IsAnyBehind(first->number, drivers)) return true;
    FindDoubts();
    const std::vector<QarVar<QarZebRelation>> leading = QarZebRelationOrder::LeadingTo(drivers, IsInDoubt);
    // A changed number of entries means that the order itself has changed during a turn. The list
    // of leading relations may then be incomplete, so the rest is skipped and the caller searches
    // again.
    const unsigned entries = QarZebRelationOrder::Entries(), doubts = doubts_;
    for (const QarVar<QarZebRelation>& relation : leading)
        if (relation->evaluation_.isWaiting && entries == QarZebRelationOrder::Entries()) HaveTurn(*relation);
    if (entries != QarZebRelationOrder::Entries()) return false;
    // Without new doubts, those in the list are settled, and clearing their stamps spares the next
    // reader from following them again. Otherwise the stamps stay, since a new doubt may lead to
    // one of them.
    if (doubts == doubts_)
        for (const QarVar<QarZebRelation>& relation : leading) relation->doubtedIn_ = 0;
    return true;
}
