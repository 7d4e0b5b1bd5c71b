#include "QarUndoHistory.h"

#include "QarISpecFollower.h"
#include "QarIZebManageUndo.h"
#include "QarKeptMemory.h"
#include "QarKnownNames.h"
#include "QarKnownPlaces.h"
#include "QarLateEvents.h"
#include "QarMemoryReserve.h"
#include "QarSpecUpdate.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>

namespace
{
// The former value, if the change has replaced a single one. Null for all other changes, such as edits of lists.
const QarSpecChange::Value* SingleValue(const QarSpecChange& change)
{
    const auto* value = std::get_if<QarSpecChange::Value>(&change.state);
    return value && value->key->GetKind() != TCList ? value : nullptr;
}

// Null for a change that isn't about what an attribute holds.
QarISpecAttrKey* ChangedAttribute(const QarSpecChange& change)
{
    if (const auto* value = std::get_if<QarSpecChange::Value>(&change.state)) return value->key;
    if (const auto* entry = std::get_if<QarSpecChange::Entry>(&change.state)) return entry->key;
    const auto* edit = std::get_if<QarSpecChange::ListEdit>(&change.state);
    return edit ? edit->key : nullptr;
}

bool IsExistence(const QarSpecChange& change) { return std::holds_alternative<QarSpecChange::Existence>(change.state); }

// Whether taking the change back puts the feature into its container again.
bool BringsBack(const QarSpecChange& change)
{
    const auto* existence = std::get_if<QarSpecChange::Existence>(&change.state);
    return existence && existence->container;
}

// Whether taking the change back takes the feature out of its container.
bool IsMaking(const QarSpecChange& change) { return IsExistence(change) && !BringsBack(change); }
} // namespace

class QarUndoHistory::Exchanging
{
  public:
    explicit Exchanging(Keeps& keeps) : keeps_(keeps) { keeps_ = Keeps::Nothing; }
    Exchanging(const Exchanging&) = delete;
    ~Exchanging() { keeps_ = Keeps::All; }

  private:
    Keeps& keeps_;
};

QarUndoHistory::QarUndoHistory(std::size_t mostMemory) : mostMemory_(mostMemory)
{
    open_.number = ++steps_;
    QarMemoryReserve::SetRelief(&ForgetOlderHalf);
    All().push_back(this);
}

QarUndoHistory::~QarUndoHistory()
{
    std::erase(All(), this);
    End(open_);
    End(followed_);
    ForgetAll(undone_);
    ForgetAll(done_);
}

std::vector<QarUndoHistory*>& QarUndoHistory::All()
{
    static auto& all = *new std::vector<QarUndoHistory*>;
    return all;
}

void QarUndoHistory::SetMostMemory(std::size_t bytes)
{
    mostMemory_ = bytes;
    ForgetWhatIsTooMuch();
}

void QarUndoHistory::Expect()
{
    if (keeps_ != Keeps::All) return;
    NoteWhoChanges();
    Simplify(open_);
    constexpr std::size_t several = 8; // for a new formula; most other steps need one
    std::vector<Change>& changes = open_.changes;
    if (changes.size() == changes.capacity())
        changes.reserve(changes.empty() ? 1 : std::max(several, 2 * changes.size()));
}

void QarUndoHistory::Keep(QarSpecObject& feature, QarSpecChange&& change)
{
    if (keeps_ == Keeps::All && (isOfTrial_ || !IsKnown(feature, change, open_.number)))
        open_.changes.push_back({&feature, std::move(change)});
}

// A step that puts back all that an attribute has held needs no later changes of this attribute. One that has made a
// feature needs none of it but its fathers: the feature leaves and comes back as it is.
bool QarUndoHistory::IsKnown(QarSpecObject& feature, const QarSpecChange& change, unsigned step)
{
    if (IsMaking(change)) feature.madeIn_ = feature.markedIn_ = step;
    if (feature.madeIn_ == step)
        return !IsExistence(change) && !std::holds_alternative<QarSpecChange::Father>(change.state);
    if (const auto* property = std::get_if<QarSpecChange::Property>(&change.state))
        return std::exchange(feature.OwnProperty(property->name).keptIn, step) == step;
    QarISpecAttrKey* key = ChangedAttribute(change);
    if (!key) return false;
    unsigned& keptIn = feature.Own(key).keptIn;
    const bool isKnown = keptIn == step;
    if (std::holds_alternative<QarSpecChange::Value>(change.state)) keptIn = step;
    return isKnown;
}

void QarUndoHistory::KeepNumber(QarSpecObject& feature, QarSpecObject::Attribute& attribute)
{
    if (keeps_ != Keeps::All) return;
    if (isOfTrial_) {
        Expect();
        return Keep(feature, QarSpecChange::Value{attribute.key, attribute.value.Copy()});
    }
    NoteWhoChanges();
    if (attribute.keptIn == open_.number) return;
    open_.numbers.Add(feature, attribute.key, *attribute.value.FindReal());
    attribute.keptIn = open_.number;
}

void QarUndoHistory::KeepMark(QarSpecObject& feature)
{
    if (keeps_ == Keeps::Nothing || (!isOfTrial_ && feature.markedIn_ == open_.number)) return;
    open_.marks.emplace_back(&feature, feature.state_);
    if (!isOfTrial_) feature.markedIn_ = open_.number;
}

QarUndoHistory::Step QarUndoHistory::TakeOpenStep()
{
    Step next;
    next.number = ++steps_;
    next.numbers = QarKeptNumbers::After(open_.numbers);
    Step step = std::exchange(open_, std::move(next));
    step.changes.shrink_to_fit();
    step.numbers.EndWithoutSpareRoom();
    step.marks.shrink_to_fit();
    return step;
}

bool QarUndoHistory::CloseStep(const QarUnicodeString& label)
{
    QarSpecUpdate::SetWaitingMarks();
    const QarMemoryReserve forTheHistory;
    if (label.GetLengthInChar()) open_.label = label;
    ForgetPassing(open_);
    ForgetIfPutBack(open_);
    Step step = TakeOpenStep();
    if (step.IsEmpty() || (step.hasOnlyFollowed && !label.GetLengthInChar())) {
        Follow(std::move(step));
        return false;
    }
    EndFollowing();
    step.endedIn = QarOneChange::UnderWay();
    CountMemory(step);
    done_.push_back(std::move(step));
    ForgetAll(undone_);
    ForgetWhatIsTooMuch();
    return true;
}

void QarUndoHistory::Follow(Step&& step)
{
    if (step.IsNothing()) return;
    Join(followed_, std::move(step));
    if (Simplify(followed_)) CountMemory(followed_);
}

// What relations have followed is added to the last step, and undone with it.
void QarUndoHistory::EndFollowing()
{
    if (followed_.IsNothing()) return;
    const QarMemoryReserve forTheHistory;
    Step followed = std::exchange(followed_, {});
    memory_ -= followed.memory;
    if (done_.empty()) return End(followed);
    Join(done_.back(), std::move(followed));
    ForgetWhatIsTooMuch();
}

void QarUndoHistory::Join(Step& former, Step&& step)
{
    if (!step.IsEmpty()) JoinChanges(former, std::move(step));
    if (!step.marks.empty()) JoinMarks(former, step.marks);
    former.lastChange = std::max(former.lastChange, step.lastChange);
}

void QarUndoHistory::JoinChanges(Step& former, Step&& step)
{
    const unsigned both = ++steps_;
    for (const auto& [feature, change] : former.changes) IsKnown(*feature, change, both);
    for (std::size_t i = 0; i < former.numbers.Size(); ++i)
        IsKnown(former.numbers.Feature(i), former.numbers.Get(i), both);
    const auto add = [&](QarSpecObject& feature, QarSpecChange&& change) {
        if (!IsKnown(feature, change, both)) former.changes.push_back({&feature, std::move(change)});
    };
    for (auto& [feature, change] : step.changes) add(*feature, std::move(change));
    for (std::size_t i = 0; i < step.numbers.Size(); ++i) add(step.numbers.Feature(i), step.numbers.Get(i));
    ForgetPassing(former);
    former.changes.shrink_to_fit();
    CountMemory(former);
}

void QarUndoHistory::JoinMarks(Step& former, const std::vector<Mark>& marks)
{
    const unsigned list = ++lists_;
    for (const auto& [feature, state] : former.marks) feature->listedIn_ = list;
    for (const Mark& mark : marks) {
        if (std::exchange(mark.feature->listedIn_, list) == list) continue;
        former.marks.push_back(mark);
        former.memory += sizeof(Mark);
        memory_ += sizeof(Mark);
    }
}

bool QarUndoHistory::IsPutBack(const QarSpecObject& feature, const QarSpecChange::Value* former)
{
    if (!former) return false;
    const QarSpecEntry *before = former->value.Find(0), *now = feature.Read(former->key, 0);
    return before && now ? *before == *now : before == now;
}

// Empties a step that has changed nothing in the end, since each value was put back.
void QarUndoHistory::ForgetIfPutBack(Step& step)
{
    const auto isPutBack = [](const Change& change) { return IsPutBack(*change.feature, SingleValue(change.state)); };
    if (!std::ranges::all_of(step.changes, isPutBack)) return;
    for (std::size_t i = 0; i < step.numbers.Size(); ++i) {
        const QarSpecChange::Value former = step.numbers.Get(i);
        if (!IsPutBack(step.numbers.Feature(i), &former)) return;
    }
    step.changes.clear();
    step.numbers.Clear();
}

// Features that were both made and deleted within the step don't come back: those that are made only to ask them
// something, or the items of a list that is filled again and again.
void QarUndoHistory::ForgetPassing(Step& step)
{
    const unsigned made = ++lists_, passing = ++lists_;
    const auto isPassing = [&](const auto& record) { return record.feature->listedIn_ == passing; };
    for (const auto& [feature, change] : step.changes)
        if (IsMaking(change))
            feature->listedIn_ = made;
        else if (BringsBack(change) && feature->listedIn_ == made)
            feature->listedIn_ = passing;
    for (const Change& change : step.changes)
        if (isPassing(change)) change.feature->Empty();
    std::erase_if(step.changes, isPassing);
    std::erase_if(step.left, isPassing);
    std::erase_if(step.marks, isPassing);
}

// Keeps lists as a whole from now on when the step has more single changes of them than they have entries: what fills a
// list again and again would leave ever more. Nothing may have changed since the step.
void QarUndoHistory::KeepWholeLists(Step& step)
{
    constexpr int isWhole = std::numeric_limits<int>::min();
    std::map<std::pair<const QarSpecObject*, const QarISpecAttrKey*>, int> singleChanges;
    for (std::size_t i = step.changes.size(); i--;) {
        QarISpecAttrKey* key = ChangedAttribute(step.changes[i].state);
        if (!key || key->GetKind() != TCList) continue;
        const QarVar<QarSpecObject> feature = step.changes[i].feature;
        int& count = singleChanges[{feature, key}];
        if (std::holds_alternative<QarSpecChange::Value>(step.changes[i].state.state)) count = isWhole;
        QarSpecObject::Attribute& list = feature->Own(key);
        if (++count <= list.value.Size()) continue;
        step.changes.push_back({feature, QarSpecChange::Value{key, list.value.Copy()}});
        list.keptIn = step.number;
        count = isWhole;
    }
}

// Once all that an attribute held is known, no later change of it is needed.
void QarUndoHistory::ForgetRepeated(Step& step)
{
    std::set<std::pair<const QarSpecObject*, const QarISpecAttrKey*>> known; // all that they held before
    std::erase_if(step.changes, [&](const Change& change) {
        const std::pair attribute(static_cast<const QarSpecObject*>(change.feature), ChangedAttribute(change.state));
        const bool isValue = std::holds_alternative<QarSpecChange::Value>(change.state.state);
        return isValue ? !known.insert(attribute).second : known.contains(attribute);
    });
}

// Costs each change little: before the next time, the step has to double.
bool QarUndoHistory::Simplify(Step& step) const
{
    if (step.changes.size() < step.many) return false;
    ForgetPassing(step);
    if (isOfTrial_) ForgetRepeated(step); // others don't keep such changes
    KeepWholeLists(step);
    step.many = std::max(step.many, 2 * step.changes.size());
    return true;
}

// Memory

std::size_t QarUndoHistory::MemoryOf(const Step& step)
{
    std::size_t memory = sizeof(Step) + step.numbers.Memory() + step.marks.size() * sizeof(Mark);
    memory += step.left.size() * sizeof(Change);
    for (const auto& [feature, change] : step.changes) memory += sizeof(Change) + QarKeptMemory(*feature, change);
    return step.followed ? memory + step.followed->memory : memory;
}

void QarUndoHistory::CountMemory(Step& step)
{
    memory_ -= step.memory;
    step.memory = MemoryOf(step);
    memory_ += step.memory;
}

// The step is forgotten. Features that it would have brought back let go of their children and all else.
void QarUndoHistory::End(const Step& step)
{
    if (step.followed) End(*step.followed);
    for (const auto& [feature, change] : step.changes)
        if (BringsBack(change)) feature->Empty();
}

void QarUndoHistory::ForgetFirst(Steps& steps)
{
    const Step gone = std::move(steps.front());
    steps.pop_front();
    memory_ -= gone.memory;
    End(gone);
}

void QarUndoHistory::ForgetAll(Steps& steps)
{
    while (!steps.empty()) ForgetFirst(steps);
}

void QarUndoHistory::ForgetWhatIsTooMuch()
{
    while (memory_ > mostMemory_ && done_.size() > 1) ForgetFirst(done_);
}

bool QarUndoHistory::ForgetOlderHalf()
{
    bool isAnyGone = false;
    for (QarUndoHistory* history : All())
        for (Steps* steps : {&history->done_, &history->undone_})
            for (std::size_t older = steps->size() / 2; older; --older) {
                history->ForgetFirst(*steps);
                isAnyGone = true;
            }
    return isAnyGone;
}

// Undo and redo

QarUnicodeString QarUndoHistory::UndoLabel() const
{
    if (!open_.IsEmpty() && !open_.hasOnlyFollowed) return open_.label;
    return done_.empty() ? QarUnicodeString() : done_.back().label;
}

QarUndoHistory::Features QarUndoHistory::UndoFeatures(std::size_t steps) const
{
    std::vector<const Step*> last;
    for (std::size_t i = done_.size() - std::min(steps, done_.size()); i < done_.size(); ++i) last.push_back(&done_[i]);
    if (steps) last.push_back(&followed_);
    return Concerned(last);
}

unsigned QarUndoHistory::NextToUndo()
{
    if (!CanExchange()) return 0;
    CloseStep("");
    return done_.empty() ? 0 : done_.back().number;
}

unsigned QarUndoHistory::NextToRedo()
{
    if (!CanExchange()) return 0;
    CloseStep("");
    return undone_.empty() ? 0 : undone_.back().number;
}

bool QarUndoHistory::Undo()
{
    if (!NextToUndo()) return false;
    const unsigned underWay = QarOneChange::UnderWay();
    const bool haveAllFollowed = !underWay || std::max(done_.back().lastChange, followed_.lastChange) != underWay;
    MoveLast(done_, undone_);
    if (!haveAllFollowed) ForgetAll(undone_);
    return true;
}

bool QarUndoHistory::Redo()
{
    if (!NextToRedo()) return false;
    MoveLast(undone_, done_);
    return true;
}

void QarUndoHistory::MoveLast(Steps& from, Steps& to)
{
    const QarMemoryReserve forTheWayBack;
    Step& step = to.emplace_back(std::move(from.back()));
    from.pop_back();
    if (!step.followed) step.followed = std::make_unique<Step>();
    std::swap(followed_, *step.followed);
    step.memory += step.followed->memory - followed_.memory;
    Exchange({step.followed.get(), &step, &followed_});
}

void QarUndoHistory::DropStep()
{
    if (!CanExchange()) return;
    QarSpecUpdate::SetWaitingMarks();
    if (open_.hasOnlyFollowed && !open_.IsEmpty()) { // perhaps a step that a listener has ended
        CloseStep("");
        return;
    }
    const QarMemoryReserve forTheWayBack;
    Step dropped = TakeOpenStep();
    Exchange({&dropped});
    End(dropped);
}

void QarUndoHistory::TakeBackTrial()
{
    QarSpecUpdate::SetWaitingMarks();
    Step tried = TakeOpenStep();
    const Exchanging exchanging(keeps_);
    PutBack(tried);
    const unsigned list = ++lists_;
    for (const auto& [feature, change] : tried.changes)
        if (std::exchange(feature->listedIn_, list) != list) ShowAttributesAnew(*feature);
    End(tried);
}

// The features that hear of an undo of these steps, each once: those that have changed by more than their marks, their
// fathers, and those that refer to a feature which comes or goes.
QarUndoHistory::Features QarUndoHistory::Concerned(const std::vector<const Step*>& steps)
{
    const unsigned list = ++lists_;
    Features concerned;
    const auto add = [&](QarSpecObject* feature) {
        if (feature && std::exchange(feature->listedIn_, list) != list) concerned.emplace_back(feature);
    };
    const auto addThoseBehindPublications = [&](const QarSpecObject* going) {
        std::vector<QarSpecObject*> users;
        if (publicationHook_) publicationHook_(going, users);
        std::ranges::for_each(users, add);
    };
    bool isAnyComing = false;
    const auto addWithFather = [&](QarSpecObject& feature) {
        add(&feature);
        add(feature.father_);
    };
    const auto addConcerned = [&](const Change& change) {
        QarSpecObject* feature = change.feature;
        addWithFather(*feature);
        if (const auto* father = std::get_if<QarSpecChange::Father>(&change.state.state)) add(father->feature);
        if (!IsExistence(change.state)) return;
        feature->References().ForEach([&](const auto& reference) {
            add(reference.owner);
            if (QarSpecUpdate::IsOfProxy(reference.key))
                reference.owner->References().ForEach([&](const auto& user) { add(user.owner); });
        });
        if (feature->IsNull())
            isAnyComing = true;
        else
            addThoseBehindPublications(feature);
    };
    for (const Step* step : steps) {
        std::ranges::for_each(step->changes, addConcerned);
        for (std::size_t i = 0; i < step->numbers.Size(); ++i) addWithFather(step->numbers.Feature(i));
    }
    if (isAnyComing) addThoseBehindPublications(nullptr);
    return concerned;
}

void QarUndoHistory::Exchange(const std::vector<Step*>& steps)
{
    ++exchanges_;
    {
        const QarRestoration untilAllIsKept; // what follows at its end is kept, too
        NoteExchange();
        const QarLateEvents::Hold untilAllHear;
        const Features concerned = Concerned({steps.begin(), steps.end()});
        PutBack(concerned, steps);
        const QarFollowing following(QarFollowing::Relations); // one may have to give way to another document's
        for (const QarIZebManageUndo_var feature : concerned)
            if (feature) feature->RestoreEvents();
    }
    CloseStep(""); // marks that this has set don't belong to the next step, which may be dropped
}

// Who hears of a change may end the step before he changes something else, and takes that back.
void QarUndoHistory::NoteExchange()
{
    const unsigned underWay = QarOneChange::UnderWay();
    if (!done_.empty() && done_.back().endedIn == underWay) return;
    lastExchange_ = exchanges_;
    exchangedIn_ = underWay;
}

void QarUndoHistory::PutBack(const Features& concerned, const std::vector<Step*>& steps)
{
    const Exchanging exchanging(keeps_);
    for (const QarIZebManageUndo_var feature : concerned)
        if (feature) feature->SuppressEvents();
    for (Step* step : steps)
        for (auto& [feature, value] : std::exchange(step->left, {})) feature->Exchange(value);
    const bool isWithFollowed = steps.size() > 1; // what has followed the step, the step, and what had before it
    std::vector<Change> values = isWithFollowed ? FollowedValues(*steps[0], *steps[1]) : std::vector<Change>();
    for (Step* step : steps) PutBack(*step);
    if (!values.empty()) LeaveValues(std::move(values), *steps[1]);
    QarKnownPlaces::ChangeMany();
    keeps_ = Keeps::Marks;
    std::vector<QarSpecObject*> takenBack = QarSpecUpdate::WithFollowers(concerned);
    for (const Step* step : steps)
        for (const auto& [feature, state] : step->marks) takenBack.push_back(feature);
    QarSpecUpdate::TakenBack(takenBack);
    for (const QarVar<QarSpecObject>& feature : concerned) ShowAttributesAnew(*feature);
}

std::vector<QarUndoHistory::Change> QarUndoHistory::FollowedValues(const Step& followed, const Step& step)
{
    std::set<const QarSpecObject*> going;
    for (const auto& [feature, change] : step.changes)
        if (IsMaking(change)) going.insert(feature);
    if (going.empty()) return {};
    using Attribute = std::pair<const QarSpecObject*, const QarISpecAttrKey*>;
    std::set<Attribute> changedByStep;
    for (const auto& [feature, change] : step.changes) changedByStep.emplace(feature, ChangedAttribute(change));
    for (std::size_t i = 0; i < step.numbers.Size(); ++i)
        changedByStep.emplace(&step.numbers.Feature(i), step.numbers.Get(i).key);

    std::vector<Change> values;
    const auto add = [&](QarSpecObject& feature, QarISpecAttrKey* key) {
        if (!going.contains(&feature) || changedByStep.contains({&feature, key})) return;
        const QarSpecEntry* value = feature.Read(key, 0);
        if (value && !std::holds_alternative<QarVar<QarSpecObject>>(*value))
            values.push_back({&feature, QarSpecChange::Value{key, *value}});
    };
    for (const auto& [feature, change] : followed.changes)
        if (const QarSpecChange::Value* value = SingleValue(change)) add(*feature, value->key);
    for (std::size_t i = 0; i < followed.numbers.Size(); ++i)
        add(followed.numbers.Feature(i), followed.numbers.Get(i).key);
    return values;
}

void QarUndoHistory::LeaveValues(std::vector<Change>&& values, Step& step)
{
    for (Change& value : values) {
        const QarSpecChange::Value* followed = SingleValue(value.state);
        const bool canHaveIt = value.feature->IsNull() && value.feature->Find(followed->key);
        if (!canHaveIt || IsPutBack(*value.feature, followed)) continue;
        value.feature->Exchange(value.state);
        step.left.push_back(std::move(value));
    }
    CountMemory(step);
}

void QarUndoHistory::ShowAttributesAnew(QarSpecObject& feature)
{
    ++feature.stamp_;
    QarKnownNames::Change(feature);
    if (const QarISpecFollower_var follower = &feature) follower->AttributesChanged();
}

void QarUndoHistory::PutBack(Step& step)
{
    std::ranges::reverse(step.changes);
    std::ranges::reverse(step.marks);
    for (auto& [feature, change] : step.changes) feature->Exchange(change);
    for (std::size_t i = 0; i < step.numbers.Size(); ++i) {
        QarSpecChange::Value value = step.numbers.Get(i);
        step.numbers.Feature(i).Put(value);
        step.numbers.Set(i, value);
    }
    for (auto& [feature, state] : step.marks) state = feature->PutMark(state);
    for (const auto& [feature, change] : step.changes)
        if (IsExistence(change)) feature->RestoreOrderOfReferences();
}
