#include "QarZebWaitingRelations.h"

#include "QarDocumentServices.h"
#include "QarMemoryReserve.h"
#include "QarSpecUpdate.h"
#include "QarZebContext.h"
#include "QarZebDrivers.h"
#include "QarZebExprServices.h"
#include "QarZebReactionRow.h"
#include "QarZebRelationOrder.h"
#include "QarZebReportFailure.h"
#include "QarZebSetting.h"

#include <algorithm>

namespace
{
// More in one run are only needed by relations that depend on themselves.
constexpr unsigned mostTurns = 20;

[[maybe_unused]] const bool handedOver = [] {
    QarDocumentServices::SetChangeHook(&QarZebWaitingRelations::Run);
    QarDocumentServices::SetReadingHook(&QarZebWaitingRelations::RunBefore);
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

std::unordered_set<const QarBaseUnknown*>& QarZebWaitingRelations::Settled()
{
    static auto& settled = *new std::unordered_set<const QarBaseUnknown*>;
    return settled;
}

void QarZebWaitingRelations::FindPlaceLater(QarZebRelation& relation)
{
    if (!std::exchange(relation.place_.hasOtherItems, true)) Misplaced().emplace_back(&relation);
}

void QarZebWaitingRelations::Add(QarZebRelation& relation)
{
    areAnyNew_ = true;
    QarZebReactionRow::NoteWaiting(relation);
    if (std::exchange(relation.evaluation_.isWaiting, true)) return;
    if (!Settled().empty()) Settled().clear();
    Enter(relation);
}

void QarZebWaitingRelations::Enter(QarZebRelation& relation)
{
    Waiting().push_back({relation.place_.number, &relation});
    std::ranges::push_heap(Waiting(), std::greater(), &Entry::number);
}

void QarZebWaitingRelations::FindPlaces()
{
    for (const QarVar<QarZebRelation>& relation : std::exchange(Misplaced(), {})) {
        relation->place_.hasOtherItems = false;
        relation->TakePlaceAnew();
    }
}

void QarZebWaitingRelations::SortAnew()
{
    const bool isAnyMisplaced = !Misplaced().empty();
    if (isAnyMisplaced) FindPlaces();
    QarZebRelationOrder::Improve();
    const bool areSorted = std::exchange(sortedFor_, QarZebRelationOrder::Changes()) == QarZebRelationOrder::Changes();
    if (areSorted && !isAnyMisplaced) return;
    for (Entry& entry : Waiting()) entry.number = entry.relation->place_.number;
    std::ranges::make_heap(Waiting(), std::greater(), &Entry::number);
}

const QarZebWaitingRelations::Entry* QarZebWaitingRelations::First()
{
    SortAnew();
    std::vector<Entry>& waiting = Waiting();
    while (!waiting.empty() && !waiting.front().relation->evaluation_.isWaiting) DropFirst();
    return waiting.empty() ? nullptr : &waiting.front();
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
    if (isRunning_) return;
    try {
        if (!Waiting().empty() || !Misplaced().empty()) RunAll();
        QarSpecUpdate::SetWaitingMarks(); // of those that didn't follow
        QarZebReactionRow::Run();
    } catch (...) { // the change ends in a destructor; those that still wait have their turn after the next one
        QarZebReportFailure(NULL_var);
    }
}

void QarZebWaitingRelations::RunAll()
{
    const QarZebSetting running(isRunning_, true);
    ++run_;
    while (const QarVar<QarZebRelation> next = TakeFirst())
        if (!HasHadTooMany(*next)) HaveTurn(*next);
    areAnyNew_ = false;
}

void QarZebWaitingRelations::HaveTurn(QarZebRelation& relation)
{
    const QarZebSetting noneIsNew(areAnyNew_, false);
    const QarZebReactionRow::Turn turn(relation);
    try {
        relation.HaveTurn();
    } catch (...) {
        QarZebReportFailure(&relation);
    }
}

bool QarZebWaitingRelations::HasHadTooMany(QarZebRelation& relation)
{
    if (std::exchange(relation.run_, run_) != run_) relation.turns_ = 0;
    if (++relation.turns_ <= mostTurns) return false;
    const bool isProgram = QarZebExprServices::IsKind(relation.Type(), QarZebContext::RelationExpPgType);
    if (!isProgram && relation.turns_ == mostTurns + 1) return false; // follows the last change of a program
    relation.evaluation_.isWaiting = false;
    if (std::exchange(relation.evaluation_.isReader, false))
        relation.SetOutdated(); // the next update tells that they change each other
    else
        QarZebReportCycle(&relation);
    return true;
}

bool QarZebWaitingRelations::MayChange(const QarIZebParm_var& parameter)
{
    if (!parameter || !isRunning_) return false;
    const QarZebRelationNeighbours::Drivers drivers(parameter);
    return std::ranges::any_of(QarZebRelationOrder::LeadingTo(drivers), [](const auto& relation) {
        return relation->evaluation_.isWaiting || relation->evaluation_.isUnderWay;
    });
}

void QarZebWaitingRelations::RunThoseLeadingTo(const QarIZebParm_var& parameter)
{
    if (!parameter || Waiting().empty()) return;
    const QarISpecObject_var stored = parameter;
    const bool mayBeLedTo = stored || QarZebExprServices::ObjectIn(parameter);
    if (!mayBeLedTo || (stored && Settled().contains(stored->Identity()))) return;
    // Each may make others wait, which stand behind it, or switch them on: these may wait for further ones.
    bool areAllKnown = false;
    for (unsigned turn = 0; turn < mostTurns && !areAllKnown; ++turn) {
        const Entry* first = First();
        if (!first) break;
        const unsigned entries = QarZebRelationOrder::Entries();
        const QarZebRelationNeighbours::Drivers drivers(parameter);
        for (const QarVar<QarZebRelation>& relation : QarZebRelationOrder::LeadingTo(drivers, first->number))
            if (relation->evaluation_.isWaiting && entries == QarZebRelationOrder::Entries()) HaveTurn(*relation);
        areAllKnown = entries == QarZebRelationOrder::Entries();
    }
    if (stored) Settled().insert(stored->Identity());
}
