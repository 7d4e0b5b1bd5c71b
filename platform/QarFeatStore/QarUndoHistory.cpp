#include "QarUndoHistory.h"

#include "QarISpecFollower.h"
#include "QarIZebManageUndo.h"
#include "QarKnownNames.h"
#include "QarKnownPlaces.h"
#include "QarMemoryReserve.h"
#include "QarOneChange.h"
#include "QarSpecUpdate.h"

#include <algorithm>
#include <ranges>

namespace
{
// Null for a change that isn't about the whole of a single value: each edit of a list counts.
const QarSpecChange::Value* SingleValue(const QarSpecChange& change)
{
    const auto* value = std::get_if<QarSpecChange::Value>(&change.state);
    return value && value->key->GetKind() != TCList ? value : nullptr;
}

bool IsExistence(const QarSpecChange& change) { return std::holds_alternative<QarSpecChange::Existence>(change.state); }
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

QarUndoHistory::~QarUndoHistory()
{
    CloseStep("");
    Forget(undone_);
    Forget(done_);
}

void QarUndoHistory::MakeRoom()
{
    std::vector<Change>& changes = open_.changes;
    if (keeps_ == Keeps::All && changes.size() == changes.capacity()) changes.reserve(2 * changes.size() + 1);
}

void QarUndoHistory::Keep(QarSpecObject& feature, QarSpecChange&& change)
{
    if (keeps_ != Keeps::All) return;
    const QarSpecChange::Value* single = SingleValue(change);
    if (single && std::exchange(feature.Own(single->key).keptIn, step_) == step_) return;
    open_.changes.push_back({&feature, std::move(change)});
}

void QarUndoHistory::KeepNumber(QarSpecObject& feature, QarSpecObject::Attribute& attribute)
{
    if (keeps_ != Keeps::All || attribute.keptIn == step_) return;
    const QarMemoryReserve forTheWayBack;
    open_.changes.emplace_back(&feature,
                               QarSpecChange::Value{attribute.key, QarSpecEntry(*attribute.value.FindReal())});
    attribute.keptIn = step_;
}

void QarUndoHistory::KeepMark(QarSpecObject& feature)
{
    if (keeps_ == Keeps::Nothing || feature.markedIn_ == step_) return;
    open_.marks.emplace_back(&feature, feature.state_);
    feature.markedIn_ = step_;
}

// It takes what it needs. The room that was made while it grew is left to the next one.
QarUndoHistory::Step QarUndoHistory::TakeOpenStep()
{
    std::vector<Change> changes;
    try {
        changes.reserve(open_.changes.size());
    } catch (const std::bad_alloc&) {
        return std::exchange(open_, {});
    }
    std::ranges::move(open_.changes, std::back_inserter(changes));
    open_.changes.clear();
    changes.swap(open_.changes);
    Step step = std::exchange(open_, {});
    open_.changes = std::move(changes);
    return step;
}

bool QarUndoHistory::CloseStep(const QarUnicodeString& label)
{
    QarSpecUpdate::SetWaitingMarks();
    const QarMemoryReserve forTheHistory;
    const auto passing = Passing(open_);
    if (label.GetLengthInChar()) open_.label = label;
    Step step = TakeOpenStep();
    step.number = std::exchange(step_, ++steps_);
    ForgetPassing(step, passing);
    // An update alone belongs to what was done before. What was undone can still be made again, which begins with the
    // marks that it was undone to.
    if (step.changes.empty()) {
        const auto add = [&](Step& other, auto place) {
            other.marks.insert(place, step.marks.begin(), step.marks.end());
        };
        if (!undone_.empty()) add(undone_.back(), undone_.back().marks.begin());
        if (!done_.empty()) add(done_.back(), done_.back().marks.end());
        return false;
    }
    done_.push_back(std::move(step));
    Forget(undone_);
    return true;
}

// A single value that is again what it was.
bool QarUndoHistory::IsPutBack(const Change& change)
{
    const QarSpecChange::Value* former = SingleValue(change.state);
    if (!former) return false;
    const QarSpecEntry *before = former->value.Find(0), *now = change.feature->Read(former->key, 0);
    return before && now ? *before == *now : before == now;
}

// Features that are only asked something come and go at once.
std::unordered_set<const QarSpecObject*> QarUndoHistory::Passing(const Step& step)
{
    std::unordered_set<const QarSpecObject*> passing;
    for (const auto& [feature, change] : step.changes)
        if (const auto* existence = std::get_if<QarSpecChange::Existence>(&change.state))
            if (!existence->container && !feature->Container()) passing.insert(feature);
    return passing;
}

// Values that are only tried are put back. A step with nothing else but passing features changes nothing.
void QarUndoHistory::ForgetPassing(Step& step, const std::unordered_set<const QarSpecObject*>& passing)
{
    const auto isPassing = [&](const auto& record) { return passing.contains(record.feature); };
    const auto isNothing = [&](const Change& change) { return isPassing(change) || IsPutBack(change); };
    if (!std::ranges::all_of(step.changes, isNothing)) return;
    for (const Change& change : step.changes)
        if (isPassing(change)) change.feature->Empty();
    step.changes.clear();
    std::erase_if(step.marks, isPassing);
}

// Features that can't come back any more are left to whoever still refers to them.
void QarUndoHistory::Forget(std::vector<Step>& steps)
{
    if (steps.empty()) return;
    std::unordered_set<const QarSpecObject*> mayComeBack;
    if (&steps == &undone_ && !done_.empty())
        for (const auto& [feature, change] : done_.back().changes)
            if (IsExistence(change)) mayComeBack.insert(feature);
    for (const Step& step : std::exchange(steps, {}))
        for (const auto& [feature, change] : step.changes)
            if (IsExistence(change) && !feature->Container() && !mayComeBack.contains(feature)) feature->Empty();
}

QarUnicodeString QarUndoHistory::UndoLabel() const
{
    if (!open_.changes.empty()) return open_.label;
    return done_.empty() ? QarUnicodeString() : done_.back().label;
}

QarUndoHistory::Features QarUndoHistory::UndoFeatures(std::size_t steps) const
{
    return Concerned(std::span(done_).last(std::min(steps, done_.size())));
}

unsigned QarUndoHistory::NextToUndo()
{
    CloseStep("");
    return done_.empty() ? 0 : done_.back().number;
}

unsigned QarUndoHistory::NextToRedo()
{
    CloseStep("");
    return undone_.empty() ? 0 : undone_.back().number;
}

bool QarUndoHistory::Undo()
{
    if (!NextToUndo()) return false;
    const QarMemoryReserve forTheWayBack;
    const Features concerned = UndoFeatures(1);
    Step& step = undone_.emplace_back(std::move(done_.back()));
    done_.pop_back();
    Exchange(concerned, std::views::reverse(step.changes), std::views::reverse(step.marks));
    return true;
}

bool QarUndoHistory::Redo()
{
    if (!NextToRedo()) return false;
    const QarMemoryReserve forTheWayBack;
    const Features concerned = Concerned(std::span(undone_).last(1));
    Step& step = done_.emplace_back(std::move(undone_.back()));
    undone_.pop_back();
    Exchange(concerned, std::views::all(step.changes), std::views::all(step.marks));
    return true;
}

void QarUndoHistory::DropStep()
{
    QarSpecUpdate::SetWaitingMarks();
    const QarMemoryReserve forTheWayBack;
    const Features concerned = Concerned(std::span(&open_, 1));
    std::vector<Step> dropped(1);
    step_ = ++steps_;
    std::swap(dropped.front(), open_);
    Exchange(concerned, std::views::reverse(dropped.front().changes), std::views::reverse(dropped.front().marks));
    Forget(dropped);
}

// Each once: what has changed by more than its mark, who refers to what comes or goes, and who owns what has changed.
QarUndoHistory::Features QarUndoHistory::Concerned(std::span<const Step> steps)
{
    static unsigned lists = 0;
    const unsigned list = ++lists;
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
    const auto addConcerned = [&](const Change& change) {
        QarSpecObject* feature = change.feature;
        add(feature);
        add(feature->father_);
        if (const auto* father = std::get_if<QarSpecChange::Father>(&change.state.state)) add(father->feature);
        if (!IsExistence(change.state)) return;
        feature->References().ForEach([&](const auto& reference) { add(reference.owner); });
        if (feature->IsNull())
            isAnyComing = true;
        else
            addThoseBehindPublications(feature);
    };
    for (const Step& step : steps) std::ranges::for_each(step.changes, addConcerned);
    if (isAnyComing) addThoseBehindPublications(nullptr);
    return concerned;
}

template <class Changes, class Marks>
void QarUndoHistory::Exchange(const Features& concerned, Changes changes, Marks marks)
{
    TakeUp(concerned, changes, marks);
    CloseStep(""); // the marks that it left are no part of what comes next, which may be dropped
}

template <class Changes, class Marks>
void QarUndoHistory::TakeUp(const Features& concerned, Changes changes, Marks marks)
{
    const Exchanging exchanging(keeps_);
    const QarRestoration restoration;
    for (const QarIZebManageUndo_var feature : concerned)
        if (feature) feature->SuppressEvents();
    for (auto& [feature, change] : changes) feature->Exchange(change);
    for (auto& [feature, state] : marks) state = feature->PutMark(state);
    for (auto& [feature, change] : changes)
        if (IsExistence(change)) feature->RestoreOrderOfReferences();
    QarKnownPlaces::ChangeMany();
    keeps_ = Keeps::Marks;
    std::vector<QarSpecObject*> takenBack = QarSpecUpdate::WithFollowers(concerned);
    for (auto& [feature, state] : marks) takenBack.push_back(feature);
    for (QarSpecObject* feature : takenBack) QarSpecUpdate::TakenBack(*feature);
    for (const QarVar<QarSpecObject>& feature : concerned) {
        ++feature->stamp_;
        QarKnownNames::Change(*feature);
        if (const QarISpecFollower_var follower = feature) follower->AttributesChanged();
    }
    for (const QarIZebManageUndo_var feature : concerned)
        if (feature) feature->RestoreEvents();
}
