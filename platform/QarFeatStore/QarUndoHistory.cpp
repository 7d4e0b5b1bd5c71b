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
// What a change is about when it is the whole of a single value, else null: each edit of a list counts.
const void* SingleValue(const QarSpecChange& change)
{
    static const char displayName = 0, name = 0, mark = 0;
    if (const auto* value = std::get_if<QarSpecChange::Value>(&change.state))
        return value->key->GetKind() == TCList ? nullptr : value->key;
    if (std::holds_alternative<QarSpecChange::Name>(change.state)) return &name;
    if (std::holds_alternative<QarSpecChange::DisplayName>(change.state)) return &displayName;
    if (std::holds_alternative<QarSpecChange::Mark>(change.state)) return &mark;
    return nullptr;
}

bool IsExistence(const QarSpecChange& change) { return std::holds_alternative<QarSpecChange::Existence>(change.state); }
bool IsMark(const QarSpecChange& change) { return std::holds_alternative<QarSpecChange::Mark>(change.state); }

template <class Changes>
bool AreAllMarks(const Changes& changes)
{
    return std::ranges::all_of(changes, [](const auto& change) { return IsMark(change.state); });
}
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
    if (keeps_ == Keeps::Nothing || open_.changes.size() < open_.changes.capacity()) return;
    const std::size_t room = 2 * open_.changes.size() + 1; // each kept value is one of the changes
    if (kept_.bucket_count() < room) kept_.reserve(room);
    open_.changes.reserve(room);
}

void QarUndoHistory::Keep(QarSpecObject& feature, QarSpecChange change)
{
    if (keeps_ == Keeps::Nothing || (keeps_ == Keeps::Marks && !IsMark(change))) return;
    const void* single = SingleValue(change);
    if (single && !kept_.emplace(&feature, single).second) return;
    open_.changes.push_back({&feature, std::move(change)});
}

bool QarUndoHistory::CloseStep(const QarUnicodeString& label)
{
    QarSpecUpdate::SetWaitingMarks();
    const QarMemoryReserve forTheHistory;
    const auto passing = Passing(open_);
    if (label.GetLengthInChar()) open_.label = label;
    BeginStep();
    Step step = std::exchange(open_, {});
    ForgetPassing(step, passing);
    // An update alone belongs to what was done before. What was undone can still be made again.
    if (AreAllMarks(step.changes)) {
        PutBeforeUndone(step.changes);
        if (!done_.empty()) std::ranges::move(step.changes, std::back_inserter(done_.back().changes));
        return false;
    }
    done_.push_back(std::move(step));
    Forget(undone_);
    return true;
}

// Making the next step again begins with the marks that it was undone to.
void QarUndoHistory::PutBeforeUndone(const std::vector<Change>& marks)
{
    if (marks.empty() || undone_.empty()) return;
    std::vector<Change> changes;
    changes.reserve(marks.size() + undone_.back().changes.size());
    for (const auto& [feature, mark] : marks) changes.push_back({feature, std::get<QarSpecChange::Mark>(mark.state)});
    std::ranges::move(undone_.back().changes, std::back_inserter(changes));
    undone_.back().changes = std::move(changes);
}

// A single value that is again what it was.
bool QarUndoHistory::IsPutBack(const Change& change)
{
    const auto* former = std::get_if<QarSpecChange::Value>(&change.state.state);
    if (!former || former->key->GetKind() == TCList) return false;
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
    const auto isPassing = [&](const Change& change) { return passing.contains(change.feature); };
    const auto isNothing = [&](const Change& change) { return isPassing(change) || IsPutBack(change); };
    if (!std::ranges::all_of(step.changes, [&](const Change& c) { return isNothing(c) || IsMark(c.state); })) return;
    for (const Change& change : step.changes)
        if (isPassing(change)) change.feature->Empty();
    std::erase_if(step.changes, isNothing);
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
    if (!AreAllMarks(open_.changes)) return open_.label;
    return done_.empty() ? QarUnicodeString() : done_.back().label;
}

QarUndoHistory::Features QarUndoHistory::UndoFeatures() const
{
    return done_.empty() ? Features() : Concerned(done_.back());
}

bool QarUndoHistory::Undo()
{
    CloseStep("");
    if (done_.empty()) return false;
    const QarMemoryReserve forTheWayBack;
    const Features concerned = Concerned(done_.back());
    undone_.push_back(std::move(done_.back()));
    done_.pop_back();
    Exchange(concerned, std::views::reverse(undone_.back().changes));
    return true;
}

bool QarUndoHistory::Redo()
{
    CloseStep("");
    if (undone_.empty()) return false;
    const QarMemoryReserve forTheWayBack;
    const Features concerned = Concerned(undone_.back());
    done_.push_back(std::move(undone_.back()));
    undone_.pop_back();
    Exchange(concerned, std::views::all(done_.back().changes));
    return true;
}

void QarUndoHistory::DropStep()
{
    QarSpecUpdate::SetWaitingMarks();
    const QarMemoryReserve forTheWayBack;
    const Features concerned = Concerned(open_);
    std::vector<Step> dropped(1);
    BeginStep();
    std::swap(dropped.front(), open_);
    Exchange(concerned, std::views::reverse(dropped.front().changes));
    Forget(dropped);
}

// Each once: what has changed by more than its mark, who refers to what comes or goes, and who owns what has changed.
QarUndoHistory::Features QarUndoHistory::Concerned(const Step& step)
{
    Features concerned;
    std::unordered_set<const QarSpecObject*> seen;
    const auto add = [&](QarSpecObject* feature) {
        if (feature && seen.insert(feature).second) concerned.emplace_back(feature);
    };
    const auto addThoseBehindPublications = [&](const QarSpecObject* going) {
        std::vector<QarSpecObject*> users;
        if (publicationHook_) publicationHook_(going, users);
        std::ranges::for_each(users, add);
    };
    bool isAnyComing = false;
    for (const auto& [feature, change] : step.changes) {
        if (IsMark(change)) continue;
        add(feature);
        add(feature->father_);
        if (const auto* father = std::get_if<QarSpecChange::Father>(&change.state)) add(father->feature);
        if (!IsExistence(change)) continue;
        feature->References().ForEach([&](const auto& reference) { add(reference.owner); });
        if (feature->IsNull())
            isAnyComing = true;
        else
            addThoseBehindPublications(feature);
    }
    if (isAnyComing) addThoseBehindPublications(nullptr);
    return concerned;
}

template <class Changes>
void QarUndoHistory::Exchange(const Features& concerned, Changes changes)
{
    TakeUp(concerned, changes);
    CloseStep(""); // the marks that it left are no part of what comes next, which may be dropped
}

template <class Changes>
void QarUndoHistory::TakeUp(const Features& concerned, Changes changes)
{
    const Exchanging exchanging(keeps_);
    const QarRestoration restoration;
    for (const QarIZebManageUndo_var feature : concerned)
        if (feature) feature->SuppressEvents();
    for (auto& [feature, change] : changes) feature->Exchange(change);
    for (auto& [feature, change] : changes)
        if (IsExistence(change)) feature->RestoreOrderOfReferences();
    QarKnownPlaces::ChangeMany();
    keeps_ = Keeps::Marks;
    std::vector<QarSpecObject*> takenBack = QarSpecUpdate::WithFollowers(concerned);
    for (auto& [feature, change] : changes)
        if (IsMark(change)) takenBack.push_back(feature);
    for (QarSpecObject* feature : takenBack) QarSpecUpdate::TakenBack(*feature);
    for (const QarVar<QarSpecObject>& feature : concerned) {
        ++feature->stamp_;
        QarKnownNames::Change(*feature);
        if (const QarISpecFollower_var follower = feature) follower->AttributesChanged();
    }
    for (const QarIZebManageUndo_var feature : concerned)
        if (feature) feature->RestoreEvents();
}
