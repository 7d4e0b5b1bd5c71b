/*
 * Keeps relations in one linked list in which each has a 64-bit number, and a greater number means
 * a later turn; number 0 means that a relation has no place. Entering takes a relation out, finds
 * its last driver and first dependent, and puts it between them, moving others if the two stand
 * the wrong way round. If that fails because of a loop, a loose tie in the loop is given up, or
 * the relation is counted as closing it. Taking such a relation out makes the whole order
 * doubtful, and it is then rebuilt before it is relied on again.
 */
#include "QarZebRelationOrder.h"

#include "QarSpecObject.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>
#include <unordered_set>

namespace
{
// Those that switch the relation on and off, and those that empty a list to which it only adds.
std::vector<QarZebRelation*> LooseDrivers(const QarZebRelation& relation, bool isAsleep)
{
    std::vector<QarZebRelation*> drivers = QarZebRelationNeighbours::Drivers(relation, false, true).All();
    // One that is asleep isn't evaluated, so who empties its lists doesn't matter until it wakes.
    if (isAsleep) return drivers;
    // What the relation adds would be lost if the list were emptied after its turn, so those that
    // empty it count as drivers.
    for (const QarVar<QarSpecObject>& list : relation.StoredChangedLists())
        if (relation.OnlyAddsTo(*list)) std::ranges::copy(QarZebEmptiersOf(*list), std::back_inserter(drivers));
    return drivers;
}

// Those that only add to a list which the relation empties.
std::vector<QarZebRelation*> ThoseAddingToListsOf(const QarZebRelation& relation)
{
    // The same tie as in LooseDrivers, seen from the other end. If A empties a list and B only
    // adds to it, A is a loose driver of B and B must turn up here for A; otherwise the searches
    // up and down would disagree about the order.
    std::vector<QarZebRelation*> adding;
    for (const QarVar<QarSpecObject>& list : relation.StoredChangedLists()) {
        if (!relation.Empties(*list)) continue;
        const auto onlyAdds = [&](const QarZebRelation* writer) { return writer->OnlyAddsTo(*list); };
        std::ranges::copy_if(QarZebWritersOf(list), std::back_inserter(adding), onlyAdds);
    }
    return adding;
}
} // namespace

// The neighbours that decide where a relation stands. One that is asleep only waits for what switches it.
class QarZebRelationOrder::Before
{
  public:
    explicit Before(const QarZebRelation& relation)
        : read_(relation, !relation.place_.isAsleep, false), loose_(LooseDrivers(relation, relation.place_.isAsleep))
    {
        // Ties that gave way in a loop stay given up until the relation is taken out by TakeAway.
        std::erase_if(loose_, [&](const QarZebRelation* driver) { return IsUntied(*driver, relation); });
    }

    QarZebRelation* Next()
    {
        // Loose drivers come first, then those that are read. The same relation may come twice,
        // once for each kind of tie, so callers must bear duplicates.
        if (loose_.empty()) return read_.Next();
        QarZebRelation* next = loose_.back();
        loose_.pop_back();
        return next;
    }

  private:
    QarZebRelationNeighbours::Drivers read_;
    std::vector<QarZebRelation*> loose_;
};

class QarZebRelationOrder::Behind
{
  public:
    using Dependents = QarZebRelationNeighbours::Dependents;
    using Switches = QarZebRelationNeighbours::Switches;

    // With loose ties only if switches count.
    explicit Behind(const QarZebRelation& relation, Switches switches = Switches::Count)
        : relation_(relation), dependents_(relation, switches)
    {
        // Without them, a search follows values alone, as LeadsByValues needs it.
        if (switches == Switches::Count) adding_ = ThoseAddingToListsOf(relation);
    }

    // How the last one that Next gave is tied to the relation.
    bool IsSwitched() const { return !isAdding_ && dependents_.TiedBy() == Dependents::Tie::Activity; }
    bool IsLoose() const { return isAdding_ || IsSwitched(); }
    QarZebRelation* Next()
    {
        QarZebRelation* next = NextOfAll();
        // A sleeping relation doesn't wait for values, only for its switches, so other ties to it
        // are passed over. The tests speak of the candidate that NextOfAll has just given, hence
        // they are made anew after each call.
        while (next && ((next->place_.isAsleep && !IsSwitched()) || (IsLoose() && IsUntied(relation_, *next))))
            next = NextOfAll();
        return next;
    }

  private:
    QarZebRelation* NextOfAll()
    {
        // Set before the entry is removed, so that IsLoose is still right for the last one in
        // adding_.
        isAdding_ = !adding_.empty();
        if (!isAdding_) return dependents_.Next();
        QarZebRelation* next = adding_.back();
        adding_.pop_back();
        return next;
    }

    const QarZebRelation& relation_;
    Dependents dependents_;
    std::vector<QarZebRelation*> adding_;
    bool isAdding_ = false;
};

// From one relation to all that its neighbours lead to, a step at a time.
template <class Neighbours>
class QarZebRelationOrder::Search
{
  public:
    // Depth first: path_ holds the neighbours still to be visited at each level. The start itself
    // isn't among those found unless a way leads back to it and the test accepts it.
    explicit Search(const QarZebRelation& start) { path_.emplace_back(start); }

    bool IsDone() const { return path_.empty(); }
    // False when there is nothing left.
    template <class Test>
    bool Step(const Test& isWanted)
    {
        // Looks at one neighbour per call, so that two searches can take turns. It must not be
        // called once the search is done, since path_ is empty then. A neighbour that fails the
        // test is neither kept nor followed, and may be tested again when reached by another way.
        QarZebRelation* next = path_.back().Next();
        if (!next)
            path_.pop_back();
        else if (isWanted(*next) && found_.insert(next).second)
            path_.emplace_back(*next);
        return !IsDone();
    }

    // Uses up the neighbours it is given, which is why they are taken by value.
    bool HasFoundAny(auto neighbours) const
    {
        while (QarZebRelation* next = neighbours.Next())
            if (found_.contains(next)) return true;
        return false;
    }
    std::vector<QarZebRelation*> InOrder() const
    {
        std::vector<QarZebRelation*> sorted(found_.begin(), found_.end());
        // The set has no order of its own; the numbers restore the one in which the relations
        // stood.
        std::ranges::sort(sorted, {}, [](const QarZebRelation* relation) { return relation->place_.number; });
        return sorted;
    }

  private:
    std::vector<Neighbours> path_;
    std::unordered_set<QarZebRelation*> found_;
};

QarZebRelationOrder::Bounds::Bounds(const QarZebRelation& relation)
{
    // Drivers without a place have number 0 and never exceed the start value, so they are ignored.
    // With drivers at 10 and 40, the one at 40 is the bound.
    for (Before drivers(relation); QarZebRelation* driver = drivers.Next();)
        if (driver->place_.number > NumberOf(lastDriver)) lastDriver = driver;
    for (Behind dependents(relation); QarZebRelation* dependent = dependents.Next();) {
        isOwnDependent |= dependent == &relation;
        // A dependent without a place can't be a bound. If it is merely switched off, it is handed
        // to FindPlaces, since the relation may wake it later.
        if (!dependent->place_.number) {
            if (dependents.IsSwitched() && !dependent->IsActivated()) switchedOff.push_back(dependent);
        } else if (!firstDependent || dependent->place_.number < NumberOf(firstDependent)) {
            firstDependent = dependent;
        }
    }
}

std::vector<QarZebRelation*>& QarZebRelationOrder::Untied()
{
    // Created on the heap and never destroyed, so that relations which leave while the program
    // ends still find it.
    static auto& untied = *new std::vector<QarZebRelation*>;
    return untied;
}

bool QarZebRelationOrder::Enter(QarZebRelation& relation)
{
    ++entries_;
    // Leaving comes first: it may make the order doubtful, and SortAll must then run without this
    // relation, whose old place no longer counts.
    Leave(relation);
    if (isDoubtful_) SortAll();
    if (!IsNewest(relation)) isUnsorted_ = true;
    return FindPlaces(relation);
}

// Whether all others of its document that have come stand before it there, as when the document is opened.
bool QarZebRelationOrder::IsNewest(const QarZebRelation& relation)
{
    // Notes the highest place per document as a side effect. Places 3, 7, 5 give true, true,
    // false, and 7 stays noted.
    const int place = relation.feature_->PlaceInContainer();
    int& newest = Newest().try_emplace(relation.feature_->Container(), -1).first->second;
    if (place <= newest) return false;
    newest = place;
    return true;
}

std::unordered_map<const QarContainer*, int>& QarZebRelationOrder::Newest()
{
    static auto& newest = *new std::unordered_map<const QarContainer*, int>;
    return newest;
}

void QarZebRelationOrder::Sleep(QarZebRelation& relation)
{
    Leave(relation);
    // It is worth a place only if some relation that has one leads to its activity.
    const auto mayBeSwitched = [&] {
        QarZebRelationNeighbours::Drivers switches(relation.ExistingActivity());
        while (const QarZebRelation* next = switches.Next())
            if (next->place_.number) return true;
        return false;
    };
    if (!relation.IsSubscribed() || !mayBeSwitched()) return;
    // Must be set after Leave, which clears it, and before FindPlaces, which picks the neighbours
    // by it.
    isUnsorted_ = relation.place_.isAsleep = true;
    FindPlaces(relation);
}

// Also for those that it may switch on from now on, and that may switch on others.
bool QarZebRelationOrder::FindPlaces(QarZebRelation& relation)
{
    // Works through a list instead of calling itself. If A may switch on B, and B may switch on C,
    // then placing A brings B here, and placing B brings C. The result speaks only of the relation
    // that was asked for.
    std::vector<QarZebRelation*> switchedOff;
    const bool fits = FindPlace(relation, switchedOff);
    while (!switchedOff.empty()) {
        QarZebRelation& next = *switchedOff.back();
        switchedOff.pop_back();
        // The same relation may have been noted by several that switch it; it gets its place once.
        if (next.place_.number || !next.IsSubscribed()) continue;
        next.place_.isAsleep = true;
        FindPlace(next, switchedOff);
    }
    return fits;
}

bool QarZebRelationOrder::FindPlace(QarZebRelation& relation, std::vector<QarZebRelation*>& switchedOff)
{
    // Tries until the relation fits or a loop remains that has no loose tie. Each further round
    // has one tie less to respect, so the rounds come to an end.
    Bounds bounds(relation);
    bool fits = Put(relation, bounds);
    while (!fits) {
        // A provisional place: the search for a loop follows only relations that have a number,
        // and must be able to arrive at this one. Put fails only if there is a last driver, so the
        // pointer is set here.
        PutAfter(relation, bounds.lastDriver);
        if (!LetLooseTieGiveWay(relation)) {
            // The relation keeps the provisional place behind its last driver, although a
            // dependent stands before it. TakeAway undoes the count.
            relation.place_.closesLoop = true;
            ++loops_;
            break;
        }
        TakeOut(relation);
        // The tie that gave way may have been one of the bounds, so they must be found again.
        bounds = Bounds(relation);
        fits = Put(relation, bounds);
    }
    QarZebWaitingRelations::NoteNeighbours(relation);
    switchedOff.insert(switchedOff.end(), bounds.switchedOff.begin(), bounds.switchedOff.end());
    // A relation that is its own dependent can have a fitting place and isn't counted in loops_,
    // yet the caller must hear of it.
    return fits && !bounds.isOwnDependent;
}

bool QarZebRelationOrder::IsUntied(const QarZebRelation& before, const QarZebRelation& relation)
{
    // The tie is noted at the later of the two, so it vanishes when that one is taken away.
    return std::ranges::find(relation.place_.untiedFrom, &before) != relation.place_.untiedFrom.end();
}

// Finds a loop through the relation, and lets a loose tie in it give way. False when there is none.
bool QarZebRelationOrder::LetLooseTieGiveWay(QarZebRelation& relation)
{
    // Breadth first. Each step keeps the index of the one it came from, since pointers into the
    // vector would not survive its growth.
    std::vector<Step> steps{{&relation}};
    // A relation may be followed once in each way. With a single set, one reached first by values
    // alone would not be followed again through a loose tie, and a loop that can be broken would
    // be missed.
    std::unordered_set<const QarZebRelation*> known[2]; // reached without a loose tie, and through one
    for (std::size_t i = 0; i < steps.size(); ++i) {
        Behind dependents(*steps[i].relation);
        while (QarZebRelation* next = dependents.Next()) {
            const bool isLoose = dependents.IsLoose(), isThroughLoose = steps[i].isThroughLoose || isLoose;
            const bool isNew = next->place_.number && known[isThroughLoose].insert(next).second;
            if (isNew) steps.push_back({next, i, isLoose, isThroughLoose});
            // A return by values alone can't give way, so the search goes on. Otherwise the step
            // just added is the one that closes the loop, and Untie starts from that last step.
            if (next != &relation || !isThroughLoose) continue;
            Untie(steps);
            return true;
        }
    }
    return false;
}

// In the loop that the last step closes. A relation that leads to the other one by values alone never waits for it;
// else one that is asleep can do without.
void QarZebRelationOrder::Untie(const std::vector<Step>& steps)
{
    // Goes back from the end of the loop to its start. At least one step is loose, since the
    // caller comes here only through a loose tie, so a step is always chosen.
    const Step* chosen = nullptr;
    for (const Step* step = &steps.back(); step != &steps.front(); step = &steps[step->from]) {
        if (!step->isLoose) continue;
        // If S switches A, and the values of A lead to S, then the tie from S to A gives way and S
        // may stand after A.
        const bool neverWaits = LeadsByValues(*step->relation, *steps[step->from].relation);
        // The first loose tie met serves as the fallback. A sleeping relation replaces it, and one
        // that never waits wins over both and ends the search.
        if (!chosen || neverWaits || step->relation->place_.isAsleep) chosen = step;
        if (neverWaits) break;
    }
    std::vector<const QarZebRelation*>& untiedFrom = chosen->relation->place_.untiedFrom;
    // Listed only with its first tie, so that each relation is in the list once however many ties
    // it has given up.
    if (untiedFrom.empty()) Untied().push_back(chosen->relation);
    untiedFrom.push_back(steps[chosen->from].relation);
}

bool QarZebRelationOrder::LeadsByValues(const QarZebRelation& relation, const QarZebRelation& target)
{
    std::vector<const QarZebRelation*> reached{&relation};
    std::unordered_set<const QarZebRelation*> known{&relation};
    for (std::size_t i = 0; i < reached.size(); ++i) {
        // Switches and lists that are emptied are left out here, for they are what may give way.
        Behind dependents(*reached[i], Behind::Switches::GiveWay);
        while (const QarZebRelation* next = dependents.Next()) {
            if (next == &target) return true;
            if (next->place_.number && known.insert(next).second) reached.push_back(next);
        }
    }
    return false;
}

void QarZebRelationOrder::SortDoubtful()
{
    if (isDoubtful_) SortAll();
    // A copy, since TakeAway removes relations from the list and FindPlaces may add them again.
    // Taking one away forgets its given-up ties, so a tie counts again if its loop is gone.
    const std::vector<QarZebRelation*> untied = Untied();
    for (QarZebRelation* relation : untied) {
        TakeAway(*relation);
        FindPlaces(*relation);
    }
    // Last, because TakeAway sets it anew on each round.
    mayBeTied_ = false;
}

bool QarZebRelationOrder::Put(QarZebRelation& relation, const Bounds& bounds)
{
    QarZebRelation *lastDriver = bounds.lastDriver, *firstDependent = bounds.firstDependent;
    // Equal numbers mean that the same relation is both driver and dependent. With the driver at
    // 40 and the dependent at 50 nothing has to move, and the relation goes right before 50.
    if (lastDriver && firstDependent && NumberOf(lastDriver) >= NumberOf(firstDependent))
        return MakeRoom(relation, *lastDriver, *firstDependent);
    if (firstDependent)
        PutBefore(relation, *firstDependent);
    else
        PutAfter(relation, lastDriver ? lastDriver : last_);
    return true;
}

// Either all that the relation leads to moves behind its last driver, or all that leads to it before its first
// dependent. False, with nothing changed, for a loop.
bool QarZebRelationOrder::MakeRoom(QarZebRelation& relation, QarZebRelation& lastDriver, QarZebRelation& firstDependent)
{
    // Only relations from low to high can be in the wrong order, so neither search leaves that
    // range.
    const std::uint64_t low = firstDependent.place_.number, high = lastDriver.place_.number;
    const auto isBetween = [&](const QarZebRelation& other) {
        return low <= other.place_.number && other.place_.number <= high;
    };
    Search<Behind> down(relation);
    Search<Before> up(relation);
    // The searches take turns and stop when either is done, so the cost follows the shorter one
    // and not the whole range.
    while (down.Step(isBetween) && up.Step(isBetween)) {
    }
    // Only the finished search has seen all it can reach, so it alone can tell of a loop. It is
    // asked whether it met a neighbour from the opposite side.
    const bool isLoop = down.IsDone() ? down.HasFoundAny(Before(relation)) : up.HasFoundAny(Behind(relation));
    if (isLoop) return false;
    if (down.IsDone()) {
        // With A, B, D in order, where D drives the relation R and R leads to A and B, the result
        // is D, R, A, B. Those moved keep their order among themselves.
        PutAfter(relation, &lastDriver);
        QarZebRelation* before = &relation;
        for (QarZebRelation* other : down.InOrder()) {
            TakeOut(*other);
            PutAfter(*other, std::exchange(before, other));
        }
    } else {
        PutBefore(relation, firstDependent);
        // Each goes directly before the relation, hence behind the one moved before it: X and Y
        // end up as X, Y, relation.
        for (QarZebRelation* other : up.InOrder()) {
            TakeOut(*other);
            PutBefore(*other, relation);
        }
    }
    return true;
}

void QarZebRelationOrder::Leave(QarZebRelation& relation)
{
    relation.place_.isAsleep = false;
    // Must be asked before TakeAway sets the number to 0.
    isUnsorted_ |= relation.place_.number != 0;
    TakeAway(relation);
    // With no relation left, the noted places would make those of documents opened later look
    // late.
    if (!first_) Newest().clear();
}

void QarZebRelationOrder::TakeAway(QarZebRelation& relation)
{
    // Nothing to undo without a place, so it may be called repeatedly. Unlike TakeOut, which only
    // moves a relation, this forgets its given-up ties and its loop, too.
    if (!relation.place_.number) return;
    TakeOut(relation);
    if (!std::exchange(relation.place_.untiedFrom, {}).empty()) std::erase(Untied(), &relation);
    mayBeTied_ = !Untied().empty(); // the way to the other may have led through this one
    if (std::exchange(relation.place_.closesLoop, false)) {
        --loops_;
        isDoubtful_ = true; // what came meanwhile may stand anywhere
    }
}

bool QarZebRelationOrder::HasLoops()
{
    // loops_ counts what was found while placing, so it is worth asking only after a doubtful
    // order has been rebuilt.
    if (isDoubtful_) SortAll();
    return loops_ != 0;
}

std::vector<QarVar<QarZebRelation>> QarZebRelationOrder::LeadingTo(QarZebRelationNeighbours::Drivers drivers,
                                                                   const Test& counts)
{
    std::vector<QarVar<QarZebRelation>> leading;
    std::unordered_set<const QarZebRelation*> known;
    // Noting a relation is the last condition, so one that doesn't count isn't noted. The set is
    // shared by all drivers, hence what several of them depend on is listed once.
    const auto isNew = [&](const QarZebRelation& relation) {
        return relation.place_.number && counts(relation) && known.insert(&relation).second;
    };
    while (QarZebRelation* driver = drivers.Next()) {
        if (!isNew(*driver)) continue;
        leading.emplace_back(driver);
        Search<Before> up(*driver);
        while (up.Step(isNew)) {
        }
        for (QarZebRelation* other : up.InOrder()) leading.emplace_back(other);
    }
    // Each search gives its own sorted group; the groups still have to be merged.
    std::ranges::sort(leading, {}, [](const auto& relation) { return relation->place_.number; });
    return leading;
}

void QarZebRelationOrder::FollowThoseBehind(const QarZebRelation& relation, const Test& goesOn)
{
    // Runs for the sake of the test alone. It may be asked repeatedly about a relation that
    // several ways lead to.
    Search<Behind> down(relation);
    while (down.Step([&](const QarZebRelation& next) { return next.place_.number && goesOn(next); })) {
    }
}

bool QarZebRelationOrder::IsAnyBehind(std::uint64_t number, QarZebRelationNeighbours::Drivers drivers)
{
    while (const QarZebRelation* driver = drivers.Next())
        if (driver->place_.number >= number) return true;
    return false;
}

// Places and their numbers

void QarZebRelationOrder::PutAfter(QarZebRelation& relation, QarZebRelation* before)
{
    PutBetween(relation, before, before ? before->place_.after : first_);
}

void QarZebRelationOrder::PutBefore(QarZebRelation& relation, QarZebRelation& after)
{
    PutBetween(relation, after.place_.before, &after);
}

// In the middle; at the ends not so far out that nothing would fit there any more.
void QarZebRelationOrder::PutBetween(QarZebRelation& relation, QarZebRelation* before, QarZebRelation* after)
{
    // The first relation gets 2^62. One added at the end comes 2^40 further, not halfway to 2^63,
    // which would use up the space after about 60 additions. Between 100 and 110 the number is
    // 105.
    constexpr std::uint64_t farthest = std::uint64_t(1) << 40, all = std::uint64_t(1) << 63;

    const std::uint64_t from = before ? before->place_.number : 0, to = after ? after->place_.number : all;
    const std::uint64_t half = (to - from) / 2, step = before && after ? half : std::min(half, farthest);
    const std::uint64_t number = !before && !after ? half : after ? to - step : from + step;
    relation.place_.before = before;
    relation.place_.after = after;
    SetNumber(relation, number);
    (before ? before->place_.after : first_) = &relation;
    (after ? after->place_.before : last_) = &relation;
    // No number was free, as between 100 and 101, where the result is 101 again. The relation must
    // be linked by now, because SpreadAround walks along the links.
    if (number == from || number == to) SpreadAround(relation);
}

void QarZebRelationOrder::TakeOut(QarZebRelation& relation)
{
    QarZebRelation::Place& place = relation.place_;
    (place.before ? place.before->place_.after : first_) = place.after;
    (place.after ? place.after->place_.before : last_) = place.before;
    place.before = place.after = nullptr;
    // Marks it as having no place, which the searches and bounds test.
    place.number = 0;
}

void QarZebRelationOrder::SetNumber(QarZebRelation& relation, std::uint64_t number)
{
    // Numbers are given through here so that the waiting relations hear of them.
    relation.place_.number = number;
    QarZebWaitingRelations::NotePlace(relation);
}

// Gives new numbers to as many neighbours as it takes until there is room between them: the more, the less densely they
// may stand. So n relations cost n log n, wherever they come.
void QarZebRelationOrder::SpreadAround(QarZebRelation& relation)
{
    constexpr double growth = 1.5; // of their count while the range doubles

    QarZebRelation *first = &relation, *last = &relation;
    std::uint64_t count = 1, range = 1;
    double most = 1;
    do {
        range *= 2;
        most *= growth;
        // The range is aligned to its size, so each doubling contains the range before it, and
        // first and last only move outwards.
        const std::uint64_t low = relation.place_.number & ~(range - 1);
        for (; first->place_.before && first->place_.before->place_.number >= low; ++count)
            first = first->place_.before;
        for (; last->place_.after && last->place_.after->place_.number < low + range; ++count)
            last = last->place_.after;
    } while (static_cast<double>(count) > most);
    // For 100, 101, 101 with nothing else near, ranges of 2 and 4 are too dense for three
    // relations, as 3 exceeds 1.5 and 2.25. The range of 8 starts at 96 and allows 3.375; a step
    // of 8 / 4 gives 98, 100, 102.
    std::uint64_t number = relation.place_.number & ~(range - 1);
    const std::uint64_t step = range / (count + 1);
    for (QarZebRelation* next = first;; next = next->place_.after) {
        SetNumber(*next, number += step);
        if (next == last) break;
    }
}

// As if all came anew, in the order of their documents. Those that are asleep come with what may switch them on.
void QarZebRelationOrder::SortAll()
{
    struct Entry {
        std::size_t container; // in the order in which they are met
        int place;
        QarZebRelation* relation;
        bool wasAsleep = false;
    };
    std::vector<Entry> all;
    Newest().clear();
    std::unordered_map<const QarContainer*, std::size_t> containers;
    for (QarZebRelation* relation = first_; relation; relation = relation->place_.after) {
        const QarSpecObject& feature = *relation->feature_;
        // Numbered as met, so the result doesn't depend on the addresses of the documents.
        const std::size_t container = containers.try_emplace(feature.Container(), containers.size()).first->second;
        all.push_back({container, feature.PlaceInContainer(), relation});
        IsNewest(*relation);
    }
    std::ranges::sort(all, {}, [](const Entry& entry) { return std::pair(entry.container, entry.place); });
    for (Entry& entry : all) {
        // All are taken away before the first is placed again, so that no old place influences a
        // new one.
        entry.wasAsleep = std::exchange(entry.relation->place_.isAsleep, false);
        TakeAway(*entry.relation);
    }
    // After the loop above, since TakeAway may have set the order doubtful again.
    isDoubtful_ = isUnsorted_ = false;
    // FindPlaces wakes no sleeper but gives it a place when something that may switch it is
    // placed; a sleeper that nothing can switch any more stays out.
    for (const Entry& entry : all)
        if (!entry.wasAsleep) FindPlaces(*entry.relation);
}
