#include "QarUndoHistory.h"

#include "QarISpecFollower.h"
#include "QarIZebManageUndo.h"
#include "QarKeptMemory.h"
#include "QarKnownNames.h"
#include "QarKnownPlaces.h"
#include "QarMemoryReserve.h"
#include "QarOneChange.h"
#include "QarSpecUpdate.h"

#include <algorithm>

namespace
{
// Null for a change that isn't about the whole of a single value: each edit of a list counts.
const QarSpecChange::Value* SingleValue(const QarSpecChange& change)
{
    const auto* value = std::get_if<QarSpecChange::Value>(&change.state);
    return value && value->key->GetKind() != TCList ? value : nullptr;
}

bool IsExistence(const QarSpecChange& change) { return std::holds_alternative<QarSpecChange::Existence>(change.state); }

// It has taken the feature out of its container.
bool BringsBack(const QarSpecChange& change)
{
    const auto* existence = std::get_if<QarSpecChange::Existence>(&change.state);
    return existence && existence->container;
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

QarUndoHistory::QarUndoHistory(std::size_t mostMemory) : mostMemory_(mostMemory)
{
    QarMemoryReserve::SetRelief(&ForgetOlderHalf);
    All().push_back(this);
}

QarUndoHistory::~QarUndoHistory()
{
    std::erase(All(), this);
    End(open_);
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
    open_.numbers.Add(feature, attribute.key, *attribute.value.FindReal());
    attribute.keptIn = step_;
}

void QarUndoHistory::KeepMark(QarSpecObject& feature)
{
    if (keeps_ == Keeps::Nothing || feature.markedIn_ == step_) return;
    open_.marks.emplace_back(&feature, feature.state_);
    feature.markedIn_ = step_;
}

QarUndoHistory::Step QarUndoHistory::TakeOpenStep()
{
    Step next;
    next.numbers = QarKeptNumbers::After(open_.numbers);
    Step step = std::exchange(open_, std::move(next));
    step.changes.shrink_to_fit();
    step.numbers.EndWithoutSpareRoom();
    step.marks.shrink_to_fit();
    step.number = std::exchange(step_, ++steps_);
    return step;
}

bool QarUndoHistory::CloseStep(const QarUnicodeString& label)
{
    QarSpecUpdate::SetWaitingMarks();
    const QarMemoryReserve forTheHistory;
    const auto passing = Passing(open_);
    if (label.GetLengthInChar()) open_.label = label;
    Step step = TakeOpenStep();
    ForgetPassing(step, passing);
    if (step.IsEmpty()) {
        AddMarks(step.marks);
        return false;
    }
    step.memory = MemoryOf(step);
    memory_ += step.memory;
    done_.push_back(std::move(step));
    ForgetAll(undone_);
    ForgetWhatIsTooMuch();
    return true;
}

// An update alone belongs to what was done before. What was undone can still be made again, which begins with the marks
// that it was undone to.
void QarUndoHistory::AddMarks(const std::vector<Mark>& marks)
{
    const std::size_t memory = marks.size() * sizeof(Mark);
    for (Steps* steps : {&undone_, &done_}) {
        if (steps->empty()) continue;
        Step& last = steps->back();
        last.marks.insert(last.marks.end(), marks.begin(), marks.end());
        last.memory += memory;
        memory_ += memory;
    }
}

bool QarUndoHistory::IsPutBack(const QarSpecObject& feature, const QarSpecChange::Value* former)
{
    if (!former) return false;
    const QarSpecEntry *before = former->value.Find(0), *now = feature.Read(former->key, 0);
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
    const auto isNothing = [&](const Change& change) {
        return isPassing(change) || IsPutBack(*change.feature, SingleValue(change.state));
    };
    if (!std::ranges::all_of(step.changes, isNothing)) return;
    for (std::size_t i = 0; i < step.numbers.Size(); ++i) {
        const QarSpecObject& feature = step.numbers.Feature(i);
        const QarSpecChange::Value former = step.numbers.Get(i);
        if (!passing.contains(&feature) && !IsPutBack(feature, &former)) return;
    }
    End(step);
    step.changes.clear();
    step.numbers.Clear();
    std::erase_if(step.marks, isPassing);
}

// Memory

std::size_t QarUndoHistory::MemoryOf(const Step& step)
{
    std::size_t memory = sizeof(Step) + step.numbers.Memory() + step.marks.size() * sizeof(Mark);
    for (const auto& [feature, change] : step.changes) memory += sizeof(Change) + QarKeptMemory(*feature, change);
    return memory;
}

// Features that can't come back any more are left to whoever still refers to them.
void QarUndoHistory::End(const Step& step)
{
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
    if (!open_.IsEmpty()) return open_.label;
    return done_.empty() ? QarUnicodeString() : done_.back().label;
}

QarUndoHistory::Features QarUndoHistory::UndoFeatures(std::size_t steps) const
{
    std::vector<const Step*> last;
    for (std::size_t i = done_.size() - std::min(steps, done_.size()); i < done_.size(); ++i) last.push_back(&done_[i]);
    return Concerned(last);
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
    MoveLast(done_, undone_);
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
    const Features concerned = Concerned({&from.back()});
    to.push_back(std::move(from.back()));
    from.pop_back();
    Exchange(concerned, to.back());
}

void QarUndoHistory::DropStep()
{
    QarSpecUpdate::SetWaitingMarks();
    const QarMemoryReserve forTheWayBack;
    const Features concerned = Concerned({&open_});
    Step dropped = TakeOpenStep();
    Exchange(concerned, dropped);
    End(dropped);
}

// Each once: what has changed by more than its mark, who refers to what comes or goes, and who owns what has changed.
QarUndoHistory::Features QarUndoHistory::Concerned(const std::vector<const Step*>& steps)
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
    const auto addWithFather = [&](QarSpecObject& feature) {
        add(&feature);
        add(feature.father_);
    };
    const auto addConcerned = [&](const Change& change) {
        QarSpecObject* feature = change.feature;
        addWithFather(*feature);
        if (const auto* father = std::get_if<QarSpecChange::Father>(&change.state.state)) add(father->feature);
        if (!IsExistence(change.state)) return;
        feature->References().ForEach([&](const auto& reference) { add(reference.owner); });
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

void QarUndoHistory::Exchange(const Features& concerned, Step& step)
{
    TakeUp(concerned, step);
    CloseStep(""); // the marks that it left are no part of what comes next, which may be dropped
}

void QarUndoHistory::TakeUp(const Features& concerned, Step& step)
{
    const Exchanging exchanging(keeps_);
    const QarRestoration restoration;
    for (const QarIZebManageUndo_var feature : concerned)
        if (feature) feature->SuppressEvents();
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
    QarKnownPlaces::ChangeMany();
    keeps_ = Keeps::Marks;
    std::vector<QarSpecObject*> takenBack = QarSpecUpdate::WithFollowers(concerned);
    for (const auto& [feature, state] : step.marks) takenBack.push_back(feature);
    QarSpecUpdate::TakenBack(takenBack);
    for (const QarVar<QarSpecObject>& feature : concerned) {
        ++feature->stamp_;
        QarKnownNames::Change(*feature);
        if (const QarISpecFollower_var follower = feature) follower->AttributesChanged();
    }
    for (const QarIZebManageUndo_var feature : concerned)
        if (feature) feature->RestoreEvents();
}
