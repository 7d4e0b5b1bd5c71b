#include "QarZebRelationOrder.h"

#include "QarZebDrivers.h"

#include <algorithm>
#include <unordered_set>

// From one relation to all that its neighbours lead to, a step at a time.
template <class Neighbours>
class QarZebRelationOrder::Search
{
  public:
    Search(const QarZebRelation& start, Switches switches) : switches_(switches)
    {
        path_.emplace_back(start, switches);
    }

    bool IsDone() const { return path_.empty(); }
    // False when there is nothing left.
    template <class Test>
    bool Step(const Test& isWanted)
    {
        QarZebRelation* next = path_.back().Next();
        if (!next)
            path_.pop_back();
        else if (isWanted(*next) && found_.insert(next).second)
            path_.emplace_back(*next, switches_);
        return !IsDone();
    }

    bool HasFoundAny(auto neighbours) const
    {
        while (QarZebRelation* next = neighbours.Next())
            if (found_.contains(next)) return true;
        return false;
    }
    std::vector<QarZebRelation*> InOrder() const
    {
        std::vector<QarZebRelation*> sorted(found_.begin(), found_.end());
        std::ranges::sort(sorted, {}, [](const QarZebRelation* relation) { return relation->place_.number; });
        return sorted;
    }

  private:
    const Switches switches_;
    std::vector<Neighbours> path_;
    std::unordered_set<QarZebRelation*> found_;
};

QarZebRelationOrder::Bounds::Bounds(const QarZebRelation& relation, Switches switches)
{
    for (Drivers drivers(relation, switches); QarZebRelation* driver = drivers.Next();)
        if (driver->place_.number > NumberOf(lastDriver)) lastDriver = driver;
    for (Dependents dependents(relation, switches); QarZebRelation* dependent = dependents.Next();) {
        isOwnDependent |= dependent == &relation;
        if (dependent->place_.number && (!firstDependent || dependent->place_.number < NumberOf(firstDependent)))
            firstDependent = dependent;
    }
}

bool QarZebRelationOrder::Enter(QarZebRelation& relation)
{
    Leave(relation);
    if (isDoubtful_) SortAll();
    Bounds bounds(relation, Switches::Count);
    bool fits = Put(relation, bounds, Switches::Count);
    if (!fits) {
        haveSwitchesGivenWay_ = true;
        bounds = Bounds(relation, Switches::GiveWay);
        fits = Put(relation, bounds, Switches::GiveWay);
    }
    if (!fits) {
        PutAfter(relation, bounds.lastDriver);
        relation.Set(QarZebRelation::ClosesLoop);
        ++loops_;
    }
    return fits && !bounds.isOwnDependent;
}

bool QarZebRelationOrder::Put(QarZebRelation& relation, const Bounds& bounds, Switches switches)
{
    const auto& [lastDriver, firstDependent, isOwnDependent] = bounds;
    if (lastDriver && firstDependent && NumberOf(lastDriver) >= NumberOf(firstDependent))
        return MakeRoom(relation, *lastDriver, *firstDependent, switches);
    if (firstDependent)
        PutBefore(relation, *firstDependent);
    else
        PutAfter(relation, lastDriver ? lastDriver : last_);
    return true;
}

// Either all that the relation leads to moves behind its last driver, or all that leads to it before its first
// dependent. False, with nothing changed, for a loop.
bool QarZebRelationOrder::MakeRoom(QarZebRelation& relation, QarZebRelation& lastDriver, QarZebRelation& firstDependent,
                                   Switches switches)
{
    const std::uint64_t low = firstDependent.place_.number, high = lastDriver.place_.number;
    const auto isBetween = [&](const QarZebRelation& other) {
        return low <= other.place_.number && other.place_.number <= high;
    };
    Search<Dependents> down(relation, switches);
    Search<Drivers> up(relation, switches);
    while (down.Step(isBetween) && up.Step(isBetween)) {
    }
    const bool isLoop =
        down.IsDone() ? down.HasFoundAny(Drivers(relation, switches)) : up.HasFoundAny(Dependents(relation, switches));
    if (isLoop) return false;
    if (down.IsDone()) {
        PutAfter(relation, &lastDriver);
        QarZebRelation* before = &relation;
        for (QarZebRelation* other : down.InOrder()) {
            TakeOut(*other);
            PutAfter(*other, std::exchange(before, other));
        }
    } else {
        PutBefore(relation, firstDependent);
        for (QarZebRelation* other : up.InOrder()) {
            TakeOut(*other);
            PutBefore(*other, relation);
        }
    }
    ++changes_;
    return true;
}

// A relation that led to its switch when it came may have ceased to, since others on the way have changed.
bool QarZebRelationOrder::MovesBehindSwitch(QarZebRelation& relation)
{
    if (!haveSwitchesGivenWay_ || relation.Has(QarZebRelation::ClosesLoop)) return false;
    const QarIZebParm_var activity = relation.ExistingActivity();
    const QarZebRelation_var driver = activity ? QarZebDriverOf(*activity) : QarIParmValuator_var();
    if (NumberOf(driver) <= relation.place_.number) return false;
    Enter(relation);
    return NumberOf(driver) < relation.place_.number;
}

void QarZebRelationOrder::Leave(QarZebRelation& relation)
{
    if (!relation.place_.number) return;
    TakeOut(relation);
    if (!relation.Has(QarZebRelation::ClosesLoop)) return;
    relation.Set(QarZebRelation::ClosesLoop, false);
    --loops_;
    isDoubtful_ = true; // what came meanwhile may stand anywhere
}

bool QarZebRelationOrder::HasLoops()
{
    if (isDoubtful_) SortAll();
    return loops_ != 0;
}

std::vector<QarVar<QarZebRelation>> QarZebRelationOrder::LeadingTo(const QarIZebParm_var& parameter,
                                                                   std::uint64_t first)
{
    std::vector<QarVar<QarZebRelation>> leading;
    std::unordered_set<const QarZebRelation*> known;
    const auto isNew = [&](const QarZebRelation& relation) {
        return relation.place_.number >= first && known.insert(&relation).second;
    };
    for (Drivers drivers(parameter); QarZebRelation* driver = drivers.Next();) {
        if (!isNew(*driver)) continue;
        leading.emplace_back(driver);
        Search<Drivers> up(*driver, Switches::Count);
        while (up.Step(isNew)) {
        }
        for (QarZebRelation* other : up.InOrder()) leading.emplace_back(other);
    }
    std::ranges::sort(leading, {}, [](const auto& relation) { return relation->place_.number; });
    return leading;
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
    constexpr std::uint64_t farthest = std::uint64_t(1) << 40, all = std::uint64_t(1) << 63;

    const std::uint64_t from = before ? before->place_.number : 0, to = after ? after->place_.number : all;
    const std::uint64_t half = (to - from) / 2, step = before && after ? half : std::min(half, farthest);
    const std::uint64_t number = !before && !after ? half : after ? to - step : from + step;
    relation.place_ = {before, after, number};
    (before ? before->place_.after : first_) = &relation;
    (after ? after->place_.before : last_) = &relation;
    if (number == from || number == to) SpreadAround(relation);
}

void QarZebRelationOrder::TakeOut(QarZebRelation& relation)
{
    const auto [before, after, number] = std::exchange(relation.place_, {});
    (before ? before->place_.after : first_) = after;
    (after ? after->place_.before : last_) = before;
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
        const std::uint64_t low = relation.place_.number & ~(range - 1);
        for (; first->place_.before && first->place_.before->place_.number >= low; ++count)
            first = first->place_.before;
        for (; last->place_.after && last->place_.after->place_.number < low + range; ++count)
            last = last->place_.after;
    } while (static_cast<double>(count) > most);
    std::uint64_t number = relation.place_.number & ~(range - 1);
    const std::uint64_t step = range / (count + 1);
    for (QarZebRelation* next = first;; next = next->place_.after) {
        next->place_.number = number += step;
        if (next == last) break;
    }
    ++changes_;
}

void QarZebRelationOrder::SortAll()
{
    isDoubtful_ = false;
    std::vector<QarZebRelation*> all;
    for (QarZebRelation* relation = first_; relation; relation = relation->place_.after) all.push_back(relation);
    for (QarZebRelation* relation : all) Leave(*relation);
    isDoubtful_ = false;
    for (QarZebRelation* relation : all) Enter(*relation);
    ++changes_;
}
