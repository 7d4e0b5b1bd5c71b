#include "QarZebRelationOrder.h"

#include "QarDuvList.h"
#include "QarIList.h"
#include "QarIZebCheck.h"
#include "QarSpecObject.h"
#include "QarZebExprServices.h"
#include "QarZebLinkedRelations.h"
#include "QarZebParmFunctions.h"
#include "QarZebProxy.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <unordered_set>

namespace
{
QarZebRelation* RelationOf(const QarBaseUnknown* object)
{
    return object ? static_cast<QarZebRelation*>(object->FindInterface(IID_QarZebRelation)) : nullptr;
}

// What other features refer to when they use the parameter.
const QarSpecObject* FeatureBehind(const QarIZebParm_var& parameter)
{
    const QarISpecObject_var feature = QarZebRelation::FeatureBehind(parameter);
    return QarSpecObject::Of(feature);
}

QarIList_var ListIn(const QarIZebParm_var& parameter) { return QarZebExprServices::ObjectIn(parameter); }
} // namespace

// What drives the inputs of a relation, one after the other.
class QarZebRelationOrder::Drivers
{
  public:
    explicit Drivers(const QarZebRelation& relation) : inputs_(relation.InParameters()) {}

    QarZebRelation* Next()
    {
        while (const QarIZebParm_var parameter = NextParameter())
            if (QarZebRelation* driver = DriverOf(parameter)) return driver;
        return nullptr;
    }

  private:
    QarIZebParm_var NextParameter()
    {
        while (list_ && item_ < list_->GetSize())
            if (const QarIZebParm_var item = QarTake(list_->GetItem(++item_))) return item;
        if (input_ == inputs_->Size()) return NULL_var;
        const QarIZebParm_var input = (*inputs_)[++input_];
        list_ = ListIn(input);
        item_ = 0;
        return input;
    }

    const QarListValQarBaseUnknown_var* inputs_;
    int input_ = 0;
    QarIList_var list_; // that the last input holds
    int item_ = 0;
};

// The active relations that read what a relation drives. A parameter has others that refer to it: lists that have it as
// item, and proxies in other documents.
class QarZebRelationOrder::Dependents
{
  public:
    explicit Dependents(const QarZebRelation& relation) : relation_(relation), outputs_(relation.OutParameters())
    {
        if (const QarIZebCheck_var check = relation.GetImpl(0)) result_ = check->GetResultParameter();
    }

    QarZebRelation* Next()
    {
        while (feature_ || NextFeature()) {
            const QarIncomingReferences& references = feature_->References();
            while (place_ < references.Size()) {
                const auto& [owner, key, count] = references[place_++];
                if (!owner || owner->IsNull()) continue;
                if (key == QARZEB_SPECKEY_relparamin) {
                    QarZebRelation* reader = RelationOf(owner);
                    includesItself_ |= reader == &relation_;
                    if (reader && reader->place_.number) return reader;
                } else if (StandsForIt(key) && std::ranges::find(others_, owner) == others_.end()) {
                    others_.push_back(owner);
                }
            }
            while (link_ < links_.size()) {
                QarZebRelation* reader = links_[link_++];
                includesItself_ |= reader == &relation_;
                if (reader->place_.number) return reader;
            }
            feature_ = nullptr;
        }
        return nullptr;
    }
    // Known at the end.
    bool IncludesItself() const { return includesItself_; }

  private:
    static bool StandsForIt(const QarISpecAttrKey* key)
    {
        return QarDuvList::Key().items == key || QarZebProxy::TargetKey() == key;
    }

    bool NextFeature()
    {
        place_ = 0;
        while (!feature_ && output_ < outputs_->Size()) feature_ = FeatureBehind((*outputs_)[++output_]);
        if (!feature_ && result_) feature_ = FeatureBehind(std::exchange(result_, NULL_var));
        if (!feature_ && other_ < others_.size()) feature_ = others_[other_++];
        links_ = QarZebLinkedRelations::ReadersOf(feature_);
        link_ = 0;
        return feature_;
    }

    const QarZebRelation& relation_;
    const QarListValQarBaseUnknown_var* outputs_;
    int output_ = 0;
    QarIZebParm_var result_; // of a check
    std::vector<const QarSpecObject*> others_;
    std::size_t other_ = 0;
    const QarSpecObject* feature_ = nullptr;
    std::size_t place_ = 0;              // among its references
    std::vector<QarZebRelation*> links_; // that lead to it
    std::size_t link_ = 0;
    bool includesItself_ = false;
};

QarZebRelation* QarZebRelationOrder::DriverOf(const QarIZebParm_var& parameter)
{
    const auto ifActive = [](QarZebRelation* relation) {
        return relation && relation->place_.number ? relation : nullptr;
    };
    if (const QarIParmValuator_var valuator = parameter->Relation()) return ifActive(RelationOf(valuator));
    QarBaseUnknown_var object;
    if (!QarZebRelation::UnderlyingSpec(parameter, object)) return WriterOf(QarSpecObject::Of(object));
    const QarISpecObject_var father = QarZeb_GetFather(parameter);
    const QarIZebCheck_var check = father;
    return check && check->GetResultParameter() == parameter ? ifActive(RelationOf(father)) : nullptr;
}

// Features that are no parameters don't know what drives them.
QarZebRelation* QarZebRelationOrder::WriterOf(const QarSpecObject* feature)
{
    for (std::size_t place = 0; feature && place < feature->References().Size(); ++place) {
        const auto& [owner, key, count] = feature->References()[place];
        if (!owner || owner->IsNull() || key != QARZEB_SPECKEY_relparamout) continue;
        if (QarZebRelation* writer = RelationOf(owner); writer && writer->place_.number) return writer;
    }
    return nullptr;
}

bool QarZebRelationOrder::HoldsItems(const QarIZebParm_var& parameter) { return !!ListIn(parameter); }

// From one relation to all that its neighbours lead to, a step at a time.
template <class Neighbours>
class QarZebRelationOrder::Search
{
  public:
    explicit Search(const QarZebRelation& start) { path_.emplace_back(start); }

    bool IsDone() const { return path_.empty(); }
    // False when there is nothing left.
    template <class Test>
    bool Step(const Test& isWanted)
    {
        QarZebRelation* next = path_.back().Next();
        if (!next)
            path_.pop_back();
        else if (isWanted(*next) && found_.insert(next).second)
            path_.emplace_back(*next);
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
    std::vector<Neighbours> path_;
    std::unordered_set<QarZebRelation*> found_;
};

bool QarZebRelationOrder::Enter(QarZebRelation& relation)
{
    Leave(relation);
    if (isDoubtful_) SortAll();
    const auto number = [](const QarZebRelation* other) { return other->place_.number; };
    QarZebRelation *lastDriver = nullptr, *firstDependent = nullptr;
    for (Drivers drivers(relation); QarZebRelation* driver = drivers.Next();)
        if (!lastDriver || number(driver) > number(lastDriver)) lastDriver = driver;
    Dependents dependents(relation);
    while (QarZebRelation* dependent = dependents.Next())
        if (!firstDependent || number(dependent) < number(firstDependent)) firstDependent = dependent;

    bool fits = true;
    if (lastDriver && firstDependent && number(lastDriver) >= number(firstDependent))
        fits = MakeRoom(relation, *lastDriver, *firstDependent);
    else if (firstDependent)
        PutBefore(relation, *firstDependent);
    else
        PutAfter(relation, lastDriver ? lastDriver : last_);
    return fits && !dependents.IncludesItself();
}

// Either all that the relation leads to moves behind its last driver, or all that leads to it before its first
// dependent.
bool QarZebRelationOrder::MakeRoom(QarZebRelation& relation, QarZebRelation& lastDriver, QarZebRelation& firstDependent)
{
    const std::uint64_t low = firstDependent.place_.number, high = lastDriver.place_.number;
    const auto isBetween = [&](const QarZebRelation& other) {
        return low <= other.place_.number && other.place_.number <= high;
    };
    Search<Dependents> down(relation);
    Search<Drivers> up(relation);
    while (down.Step(isBetween) && up.Step(isBetween)) {
    }
    const bool isLoop = down.IsDone() ? down.HasFoundAny(Drivers(relation)) : up.HasFoundAny(Dependents(relation));
    if (isLoop) {
        PutAfter(relation, &lastDriver);
        relation.Set(QarZebRelation::ClosesLoop);
        ++loops_;
        return false;
    }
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
    std::vector<QarZebRelation*> drivers{DriverOf(parameter)};
    const QarIList_var list = ListIn(parameter);
    for (int i = 1; list && i <= list->GetSize(); ++i)
        if (const QarIZebParm_var item = QarTake(list->GetItem(i))) drivers.push_back(DriverOf(item));

    std::vector<QarVar<QarZebRelation>> leading;
    std::unordered_set<const QarZebRelation*> known;
    const auto isNew = [&](const QarZebRelation& relation) {
        return relation.place_.number >= first && known.insert(&relation).second;
    };
    for (QarZebRelation* driver : drivers) {
        if (!driver || !isNew(*driver)) continue;
        leading.emplace_back(driver);
        Search<Drivers> up(*driver);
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
