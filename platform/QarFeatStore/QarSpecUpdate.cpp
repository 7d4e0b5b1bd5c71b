#include "QarSpecUpdate.h"

#include "QarCallbackManager.h"
#include "QarContainer.h"
#include "QarDocumentServices.h"
#include "QarEvaluating.h"
#include "QarIBuild.h"
#include "QarIMfSynchroFailureReportMng.h"
#include "QarISpecAttrTechno.h"
#include "QarMemoryReserve.h"
#include "QarMfErrUpdate.h"
#include "QarMsgCatalog.h"
#include "QarSpecAttrKey.h"
#include "QarSpecNotification.h"
#include "QarTrial.h"
#include "QarUndoHistory.h"
#include "QarUserStop.h"
#include "QarZebRunningText.h"

#include <algorithm>
#include <deque>
#include <unordered_map>
#include <unordered_set>

namespace
{
using Feature = QarVar<QarSpecObject>;
using References = QarIncomingReferences;

template <class Visitor>
void ForEachFeature(const QarSpecValue& value, Visitor visit)
{
    value.ForEachFeature([&](QarSpecObject& feature) {
        if (!feature.IsNull()) visit(feature);
    });
}

// With a sentence of the catalog about the feature.
QarError* NewFailure(QarSpecObject& feature, const char* key)
{
    return (new QarMfErrUpdate)->Setup(QarGetNlsString("QarFeatStore", key, {QarAliasOf(&feature)}), 0);
}

// Whether the attribute holds the items of a list, or another list whose items it shares. They are no inputs, since
// they tell the list of their changes. Only after an undo, which tells nobody, they have to be followed.
bool IsOfItems(const QarISpecAttrKey* key)
{
    static const QarISpecAttrKey_var items = QarSpecAttrKey::Get("Values", TCList, TCReference),
                                     shared = QarSpecAttrKey::Get("SharedItems", TCReference);
    return key == items || key == shared;
}

bool IsReadOrHeld(const QarSpecObject::Attribute& attribute)
{
    return attribute.quality == QarSpecUpdate::Input || IsOfItems(attribute.key);
}

bool IsWritten(const QarSpecObject::Attribute& attribute) { return attribute.quality == QarSpecUpdate::Output; }
} // namespace

// Marks

template <class Visitor>
void QarSpecUpdate::ForEachDependent(QarSpecObject& feature, Visitor visit)
{
    feature.references_.ForEach(References::Follower, [&](const References::Reference& reference) {
        const bool isFollower = IsFollower(reference);
        if (isFollower && !QarZebRunningText::Changes(*reference.owner)) visit(*reference.owner);
        return isFollower;
    });
    ForEachOutput(feature, visit);
}

template <class Visitor>
void QarSpecUpdate::ForEachOutput(QarSpecObject& feature, Visitor visit)
{
    if (!feature.mayHaveOutputs_ || feature.waitsForCalls_) return;
    for (const QarSpecObject::Attribute& attribute : feature.attributes_)
        if (attribute.quality == Output) ForEachFeature(attribute.value, visit);
}

template <class Visitor>
void QarSpecUpdate::ForEachItemReader(QarSpecObject& list, Visitor visit)
{
    list.references_.ForEach(References::Reader, [&](const References::Reference& reference) {
        QarSpecObject& reader = *reference.owner;
        if (!IsToBeBuilt(reader) && mayReadItems_ && !mayReadItems_(reader, list)) return false;
        if (IsFollower(reference) && !QarZebRunningText::Changes(reader)) visit(reader);
        return true;
    });
}

template <class Visitor>
void QarSpecUpdate::ForEachInputOrItem(const QarSpecObject& feature, Visitor visit)
{
    for (const QarSpecObject::Attribute& attribute : feature.attributes_)
        if (IsReadOrHeld(attribute)) attribute.value.ForEachFeature(visit);
}

template <class Visitor>
void QarSpecUpdate::ForEachInput(const QarSpecObject& feature, Visitor visit)
{
    for (const QarSpecObject::Attribute& attribute : feature.attributes_)
        if (attribute.quality == Input) ForEachFeature(attribute.value, visit);
}

template <class Visitor>
void QarSpecUpdate::ForEachDriver(const QarSpecObject& feature, Visitor visit)
{
    if (!feature.references_.MayHaveDrivers()) return;
    feature.references_.ForEach([&](const QarIncomingReferences::Reference& reference) {
        if (reference.quality == Output && !reference.owner->waitsForCalls_) visit(*reference.owner);
    });
}

void QarSpecUpdate::SetState(QarSpecObject& feature, QarSpecState state)
{
    if (feature.state_ == state || feature.IsNull()) return;
    const QarMemoryReserve forTheWayBack;
    if (QarUndoHistory* history = feature.History()) history->KeepMark(feature);
    feature.PutMark(state);
}

void QarSpecUpdate::AddBehind(QarSpecObject& feature, std::vector<QarSpecObject*>& behind)
{
    ForEachDependent(feature, [&](QarSpecObject& dependent) {
        if (HasNoMark(dependent)) behind.push_back(&dependent);
    });
}

void QarSpecUpdate::Outdate(QarSpecObject& feature, std::vector<QarSpecObject*>& behind)
{
    if (HasNoMark(feature)) AddBehind(feature, behind);
    SetState(feature, QarSpecState::Outdated);
}

void QarSpecUpdate::Doubt(std::vector<QarSpecObject*>&& features)
{
    while (!features.empty()) {
        QarSpecObject& next = *features.back();
        features.pop_back();
        if (!HasNoMark(next)) continue;
        SetState(next, QarSpecState::InDoubt);
        AddBehind(next, features);
    }
}

void QarSpecUpdate::Mark(const std::vector<QarSpecObject*>& features)
{
    std::vector<QarSpecObject*> behind;
    for (QarSpecObject* feature : features) Outdate(*feature, behind);
    Doubt(std::move(behind));
}

std::vector<Feature>& QarSpecUpdate::MarksThatWait()
{
    static auto& waiting = *new std::vector<Feature>;
    return waiting;
}

void QarSpecUpdate::MarkLater(QarSpecObject& feature)
{
    std::vector<Feature>& waiting = MarksThatWait();
    if (waiting.size() == waiting.capacity()) {
        const QarMemoryReserve forTheMarks;
        waiting.reserve(2 * waiting.size() + 1);
    }
    waiting.emplace_back(&feature);
    feature.isMarkWaiting_ = true;
    doMarksWait_ = true;
}

void QarSpecUpdate::MarkThoseThatWait()
{
    const QarMemoryReserve forTheMarks(std::nothrow);
    std::vector<QarSpecObject*> outdated;
    outdated.reserve(MarksThatWait().size());
    const std::vector<Feature> waiting = std::exchange(MarksThatWait(), {});
    doMarksWait_ = false;
    for (const Feature& feature : waiting)
        if (std::exchange(feature->isMarkWaiting_, false)) outdated.push_back(feature);
    Mark(outdated);
}

void QarSpecUpdate::TakeAsUpdated(QarSpecObject& feature)
{
    std::vector<Feature>& waiting = MarksThatWait();
    if (std::exchange(feature.isMarkWaiting_, false) && waiting.back() == &feature) {
        waiting.pop_back();
        doMarksWait_ = !waiting.empty();
    }
    SetState(feature, QarSpecState::UpToDate);
    ++feature.stamp_;
}

void QarSpecUpdate::TakeAsFollowed(QarSpecObject& feature)
{
    if (std::exchange(feature.isMarkWaiting_, false)) Doubt(feature);
    if (IsOutdated(feature)) SetState(feature, QarSpecState::InDoubt);
}

void QarSpecUpdate::TakeAsFailed(QarSpecObject& feature)
{
    Mark(feature);
    if (QarUserStop::IsWanted()) return; // it was stopped, and hasn't failed by itself
    feature.isMarkWaiting_ = false;
    SetState(feature, QarSpecState::Failed);
}

// Finds what no longer fits when an undo has changed features of one document, but not of others. Looks through each
// relation once, however many of its inputs and outputs have changed.
class QarSpecUpdate::Misfits
{
  public:
    explicit Misfits(const QarAbsentFeatures& home) : home_(home) {}

    bool AreOf(const QarAbsentFeatures& home) const { return &home == &home_; }
    void AddThoseAround(QarSpecObject& feature)
    {
        if (WritesElsewhere(feature) || ReadsElsewhere(feature)) found_.push_back(&feature);
        ForEachDependent(feature, [&](QarSpecObject& other) {
            if (WritesElsewhere(other)) found_.push_back(&other);
            if (IsElsewhere(other) && known_.insert(&other).second) elsewhere_.push_back(&other);
        });
        ForEachDriver(feature, [&](QarSpecObject& driver) {
            if (!IsElsewhere(driver) && !ReadsElsewhere(driver)) return;
            found_.push_back(&driver);
            found_.push_back(&feature); // whose mark was taken back, and for which the driver has its turn
        });
        if (publicationHook_) publicationHook_(feature, found_);
    }
    std::vector<QarSpecObject*> Take()
    {
        found_.insert(found_.end(), elsewhere_.begin(), elsewhere_.end());
        AddNeighbours(elsewhere_, found_); // they may be proxies
        return std::move(found_);
    }

  private:
    using Answers = std::unordered_map<const QarSpecObject*, bool>;

    bool IsElsewhere(const QarSpecObject& other) const
    {
        const QarAbsentFeatures* place = other.container_ ? &other.container_->Absent() : other.AbsentFrom();
        return place && place != &home_;
    }
    bool WritesElsewhere(const QarSpecObject& driver)
    {
        if (!driver.mayHaveOutputs_) return false;
        const auto [known, isNew] = writes_.try_emplace(&driver, false);
        bool& writes = known->second;
        const auto look = [&](const QarSpecObject& input) { writes |= IsElsewhere(input); };
        if (isNew)
            for (const QarSpecObject::Attribute& attribute : driver.attributes_)
                if (IsWritten(attribute))
                    ForEachFeature(attribute.value, [&](const QarSpecObject& output) { ForEachInput(output, look); });
        return writes;
    }
    static bool ReadsAny(const QarSpecObject& feature)
    {
        return std::ranges::any_of(feature.attributes_, IsReadOrHeld);
    }
    static bool OnlyFills(const QarSpecObject& relation, const QarSpecObject& list)
    {
        return mayReadItems_ && !mayReadItems_(relation, list);
    }
    // Whether the feature reads another document, which may also be closed, and have changed before that. It may do so
    // through lists, proxies and laws, however many.
    bool ReadsElsewhere(const QarSpecObject& reader)
    {
        if (!ReadsAny(reader)) return false;
        const auto [answer, isFirst] = reads_.try_emplace(&reader, false);
        if (!isFirst) return answer->second;
        struct Read {
            const QarSpecObject* feature;
            std::size_t reader; // its place in the row
        };
        std::vector<Read> row{{&reader, 0}};
        for (std::size_t i = 0; i < row.size(); ++i) {
            bool isFound = false;
            ForEachInputOrItem(*row[i].feature, [&](const QarSpecObject& input) {
                isFound |= IsElsewhere(input);
                if (isFound || !ReadsAny(input) || OnlyFills(*row[i].feature, input)) return;
                const auto [known, isNew] = reads_.try_emplace(&input, false);
                isFound = known->second;
                if (isNew) row.push_back({&input, i});
            });
            if (!isFound) continue;
            for (const Read& undecided : row) reads_.erase(undecided.feature);
            for (; i; i = row[i].reader) reads_[row[i].feature] = true;
            return reads_[&reader] = true;
        }
        return false;
    }

    const QarAbsentFeatures& home_;
    std::vector<QarSpecObject*> found_;
    std::vector<QarSpecObject*> elsewhere_;
    std::unordered_set<const QarSpecObject*> known_; // of these
    Answers writes_, reads_;
};

void QarSpecUpdate::TakenBack(const std::vector<QarSpecObject*>& features)
{
    if (finderHook_) finderHook_(features);
    std::deque<Misfits> documents;
    for (QarSpecObject* feature : features) {
        if (!feature->container_) continue;
        const QarAbsentFeatures& home = feature->container_->Absent();
        const auto known = std::ranges::find_if(documents, [&](const Misfits& misfits) { return misfits.AreOf(home); });
        (known == documents.end() ? documents.emplace_back(home) : *known).AddThoseAround(*feature);
    }
    for (Misfits& misfits : documents) {
        const std::vector<QarSpecObject*> found = misfits.Take();
        Mark(found);
        if (misfitHook_) misfitHook_(found);
    }
}

std::vector<QarSpecObject*> QarSpecUpdate::WithFollowers(const std::vector<Feature>& changed)
{
    std::vector<QarSpecObject*> all;
    std::unordered_set<const QarSpecObject*> known;
    const auto add = [&](QarSpecObject& feature) {
        if (known.insert(&feature).second) all.push_back(&feature);
    };
    for (const Feature& feature : changed) add(*feature);
    std::vector<QarSpecObject*> waiting = all;
    while (!waiting.empty()) {
        const QarSpecObject& next = *waiting.back();
        waiting.pop_back();
        next.references_.ForEach([&](const QarIncomingReferences::Reference& reference) {
            QarSpecObject& reader = *reference.owner;
            if (reader.letsMarksWait_)
                add(reader);
            else if (IsOfStandIn(reference.key) && known.insert(&reader).second)
                waiting.push_back(&reader); // whose readers follow, too
        });
    }
    return all;
}

void QarSpecUpdate::AddNeighbours(const std::vector<QarSpecObject*>& features, std::vector<QarSpecObject*>& neighbours)
{
    const auto add = [&](QarSpecObject& neighbour) { neighbours.push_back(&neighbour); };
    for (QarSpecObject* feature : features) {
        ForEachDependent(*feature, add);
        ForEachDriver(*feature, add);
    }
    for (QarSpecObject* standIn : StandInsFor({features.begin(), features.end()})) ForEachItemReader(*standIn, add);
}

bool QarSpecUpdate::IsOfProxy(const QarISpecAttrKey* key)
{
    static const QarISpecAttrKey_var target = QarSpecAttrKey::Get("target", TCLink);
    return key == target;
}

bool QarSpecUpdate::IsOfStandIn(const QarISpecAttrKey* key) { return IsOfProxy(key) || IsOfItems(key); }

std::vector<QarSpecObject*> QarSpecUpdate::StandInsFor(std::vector<const QarSpecObject*> features)
{
    std::vector<QarSpecObject*> standIns;
    std::unordered_set<const QarSpecObject*> known;
    while (!features.empty()) {
        const QarSpecObject& next = *features.back();
        features.pop_back();
        next.references_.ForEach([&](const References::Reference& reference) {
            if (!IsOfStandIn(reference.key) || !known.insert(reference.owner).second) return;
            standIns.push_back(reference.owner);
            features.push_back(reference.owner); // for which another one may stand
        });
    }
    return standIns;
}

void QarSpecUpdate::FoundChanged(QarSpecObject& parameter)
{
    std::vector<QarSpecObject*> outdated{&parameter};
    AddNeighbours({&parameter}, outdated);
    Mark(outdated);
}

// `forEach` calls what it is given for each of those that depend on the parameter.
template <class Walk>
void QarSpecUpdate::MarkDependents(QarSpecObject& parameter, Walk forEach)
{
    ++parameter.stamp_;
    std::vector<QarSpecObject*> behind;
    forEach([&](QarSpecObject& dependent) {
        if (IsToBeBuilt(dependent)) return;
        if (dependent.letsMarksWait_ && HasNoMark(dependent))
            MarkLater(dependent);
        else
            Outdate(dependent, behind);
    });
    Doubt(std::move(behind));
    if (HasNoMark(parameter)) return;
    bool waits = false;
    ForEachDriver(parameter,
                  [&](const QarSpecObject& driver) { waits |= !IsReady(driver) && !driver.isBeingUpdated_; });
    if (!waits) SetState(parameter, QarSpecState::UpToDate);
}

void QarSpecUpdate::ValueChanged(QarSpecObject& parameter)
{
    MarkDependents(parameter, [&](auto mark) { ForEachDependent(parameter, mark); });
}

void QarSpecUpdate::ItemsChanged(QarSpecObject& list)
{
    MarkDependents(list, [&](auto mark) {
        ForEachItemReader(list, mark);
        ForEachOutput(list, mark);
    });
}

void QarSpecUpdate::List(QarSpecObject& feature)
{
    if (!feature.container_) return;
    ListOnce(feature.container_->Marked(), &QarSpecObject::isListed_, feature);
    if (FollowsByItself(feature)) ListOnce(feature.container_->LeftBehind(), &QarSpecObject::isLeftBehind_, feature);
}

void QarSpecUpdate::ListOnce(Features& list, bool QarSpecObject::*isListed, QarSpecObject& feature)
{
    if (std::exchange(feature.*isListed, true)) return;
    if (list.size() == list.capacity()) Keep(&HasMark, list, isListed);
    list.emplace_back(&feature);
}

void QarSpecUpdate::Keep(bool (*belongsThere)(const QarSpecObject&), Features& list, bool QarSpecObject::*isListed)
{
    std::erase_if(list, [&](const Feature& feature) {
        const bool stays = belongsThere(*feature) && !feature->IsNull();
        (*feature).*isListed = stays;
        return !stays;
    });
}

void QarSpecUpdate::LetMarksWait(QarSpecObject& feature)
{
    feature.letsMarksWait_ = true;
    if (HasNoMark(feature)) return;
    List(feature);
    NoteMarkChange();
}

std::vector<Feature> QarSpecUpdate::FindLeftBehind(QarContainer& container)
{
    SetWaitingMarks();
    Keep(&IsLeftBehind, container.LeftBehind(), &QarSpecObject::isLeftBehind_);
    return container.LeftBehind();
}

// Update

void QarSpecUpdate::TellUpdated(QarSpecObject& feature)
{
    TakeAsUpdated(feature);
    if (!feature.WasListenedTo()) return;
    const QarEvaluating goesOn;
    QarSpecNotification notification(&feature);
    for (const char* event : {QarSpecNewEvents::UpdateEvent, QarSpecNewEvents::UpdateStampEvent})
        QarEventTable::Dispatch(&feature, event, &notification);
}

// Whether the feature is being built, or its text runs. Those that depend on it don't wait, but take it as it is now.
bool QarSpecUpdate::IsBusy(const QarSpecObject& feature)
{
    return feature.isBeingUpdated_ || QarZebRunningText::Runs(feature);
}

// One update. Further ones that its builds ask for belong to it, and share the state of the outermost, but for those of
// a trial that has begun meanwhile: what fails there needn't fail here.
class QarSpecUpdate::Run
{
  public:
    Run() : around_(current_), isOutermost_(!around_ || around_->trial != QarTrial::Innermost())
    {
        if (!isOutermost_) return;
        current_ = &own_;
        own_.number = ++updates_;
    }
    Run(const Run&) = delete;
    ~Run()
    {
        for (const Step& step : steps_) step.feature->isBeingUpdated_ = false;
        if (!isOutermost_) return;
        current_ = around_;
        if (own_.toTryAgain.empty()) return;
        const QarMemoryReserve forTheMarks(std::nothrow);
        for (const Feature& feature : own_.toTryAgain)
            if (!feature->IsNull()) TakeAsFailed(*feature);
    }

    static unsigned Number() { return current_ ? current_->number : 0; }
    static std::any& Notes() { return current_->notes; }
    static void TryAgainNextTime(QarSpecObject& feature)
    {
        if (current_ && !current_->toBuildAgain.contains(&feature)) current_->toTryAgain.emplace_back(&feature);
    }
    static void BuildAgain(QarSpecObject& feature)
    {
        if (current_ && feature.isBeingUpdated_) current_->toBuildAgain.insert(&feature);
    }

    void Update(QarSpecObject& feature)
    {
        try {
            UpdateAll(feature);
        } catch (const QarError::ThrowSmartPtr& error) {
            for (const Step& step : steps_) current_->failed.emplace(step.feature, error.operator->());
            throw;
        }
    }

  private:
    struct Outermost {
        unsigned number = 0;
        const QarTrial* const trial = QarTrial::Innermost();
        std::unordered_set<const QarSpecObject*> built;
        std::unordered_map<const QarSpecObject*, int> repeats; // how often each was outdated again after its turn
        // Features that can't be built, each with the error. Those that need one get its error at once, without another
        // attempt.
        std::unordered_map<const QarSpecObject*, QarVar<QarError>> failed;
        std::vector<Feature> toTryAgain;
        std::unordered_set<const QarSpecObject*> toBuildAgain;
        std::any notes;
    };
    struct Step {
        Feature feature;
        bool isForced; // a driver is built even when it is up to date, but only once in a run
        std::vector<std::pair<Feature, bool>> before;
        std::size_t next = 0;
    };

    void UpdateAll(QarSpecObject& feature)
    {
        Begin(feature, false);
        while (!steps_.empty()) {
            Step& step = steps_.back();
            if (step.next < step.before.size()) {
                const auto [before, isDriver] = step.before[step.next++];
                if (!before->IsNull()) Begin(*before, isDriver);
                continue;
            }
            if (AddThoseMarkedMeanwhile(step)) continue;
            const Feature done = step.feature;
            if (!IsUpToDate(*done) || (step.isForced && !IsBuilt(*done))) BuildNow(*done);
            const bool isOutdatedAgain = current_->toBuildAgain.erase(done);
            if (isOutdatedAgain) CountRepeat(*done);
            done->isBeingUpdated_ = false;
            steps_.pop_back();
            if (isOutdatedAgain) Begin(*done, false);
        }
    }

    void Begin(QarSpecObject& feature, bool isDriver)
    {
        const bool isForced = isDriver && !IsBuilt(feature);
        if ((IsUpToDate(feature) && !isForced) || IsBusy(feature)) return;
        if (const auto failed = current_->failed.find(&feature); failed != current_->failed.end())
            QarGive(failed->second)->raise();
        feature.isBeingUpdated_ = true;
        Step& step = steps_.emplace_back(Step{&feature, isForced, {}});
        if (!IsAnythingDueBefore(feature)) return;
        ForEachInput(feature, [&](QarSpecObject& input) { step.before.emplace_back(&input, false); });
        ForEachDriver(feature, [&](QarSpecObject& driver) { step.before.emplace_back(&driver, true); });
    }

    static void CountRepeat(QarSpecObject& feature)
    {
        constexpr int most = 20; // more are only needed by relations that change what they depend on

        if (++current_->repeats[&feature] <= most) return;
        current_->toTryAgain.emplace_back(&feature);
        QarError::Throw(NewFailure(feature, "UpdateCycle"));
    }

    static bool IsBuilt(const QarSpecObject& feature) { return current_->built.contains(&feature); }

    // Adds inputs that are outdated again after their turn: a relation may have changed an object that they read.
    static bool AddThoseMarkedMeanwhile(Step& step)
    {
        if (step.before.empty()) return false; // then nothing was built
        const std::size_t former = step.before.size();
        ForEachInput(*step.feature, [&](QarSpecObject& input) {
            if (IsUpToDate(input) || IsBusy(input)) return;
            CountRepeat(input);
            step.before.emplace_back(&input, false);
        });
        // The last ones first: each was marked by one behind it, which may have to be built again, too.
        std::reverse(step.before.begin() + static_cast<std::ptrdiff_t>(former), step.before.end());
        return step.before.size() > former;
    }

    static bool IsAnythingDueBefore(const QarSpecObject& feature)
    {
        bool isDue = false;
        ForEachInput(feature, [&](const QarSpecObject& input) { isDue |= !IsUpToDate(input); });
        ForEachDriver(feature, [&](const QarSpecObject&) { isDue = true; });
        return isDue;
    }

    void BuildNow(QarSpecObject& feature)
    {
        if (!isOutermost_ || steps_.size() > 1) current_->built.insert(&feature); // else nobody asks any more
        Build(feature);
        if (!feature.IsNull() && !current_->toBuildAgain.contains(&feature)) TellUpdated(feature);
    }

    static inline Outermost* current_ = nullptr;
    static inline unsigned updates_ = 0;
    Outermost own_; // unused in those that belong to another one
    Outermost* const around_;
    const bool isOutermost_;
    std::vector<Step> steps_;
};

QarSpecUpdate::OneUpdate::OneUpdate() : run_(std::make_unique<Run>()) {}
QarSpecUpdate::OneUpdate::~OneUpdate() = default;

std::any& QarSpecUpdate::Notes() { return Run::Notes(); }

unsigned QarSpecUpdate::Number() { return Run::Number(); }

std::vector<QarSpecObject*> QarSpecUpdate::Dependents(QarSpecObject& feature)
{
    std::vector<QarSpecObject*> dependents;
    ForEachDependent(feature, [&](QarSpecObject& dependent) { dependents.push_back(&dependent); });
    return dependents;
}

void QarSpecUpdate::Update(QarSpecObject& feature)
{
    if (IsUnderWay()) return Run().Update(feature);
    QarDocumentServices::RunStepHook();
    Run outermost;
    do outermost.Update(feature);
    while (roundHook_());
}

void QarSpecUpdate::UpdateItself(QarSpecObject& feature)
{
    bool hasDrivers = false;
    ForEachDriver(feature, [&](const QarSpecObject&) { hasDrivers = true; });
    if (IsUnderWay() || hasDrivers)
        Update(feature);
    else if (!IsBusy(feature))
        TellUpdated(feature);
}

void QarSpecUpdate::TryAgainNextTime(QarSpecObject& feature) { Run::TryAgainNextTime(feature); }
void QarSpecUpdate::BuildAgain(QarSpecObject& feature) { Run::BuildAgain(feature); }
void QarSpecUpdate::MarkAgain(QarSpecObject& feature)
{
    const bool hasRead = !IsOutdated(feature);
    feature.SetUpToDate(0);
    if (hasRead) BuildAgain(feature);
}

void QarSpecUpdate::Build(QarSpecObject& feature)
{
    const QarIBuild_var built = &feature;
    if (!built) return;
    QarUserStop::Obey(&feature);
    if (!feature.letsMarksWait_) QarTrial::NoteBuilt(feature);
    const QarFollowing following(QarFollowing::Relations);
    if (SUCCEEDED(built->Build())) return;
    QarError::Throw(NewFailure(feature, "UpdateFailed"));
}

// Whether an update builds the feature even if nothing needs it. Relations only have a turn of their own when they have
// no outputs and read nothing but parameters.
bool QarSpecUpdate::HasTurn(const QarSpecObject& feature)
{
    bool isRelation = false, hasOutputs = false;
    const auto look = [&](const QarSpecObject::Attribute& attribute) {
        if (attribute.quality != Output) return;
        isRelation = true;
        ForEachFeature(attribute.value, [&](const QarSpecObject&) { hasOutputs = true; });
    };
    for (const QarSpecObject::Attribute& attribute : feature.attributes_) look(attribute);
    if (feature.startUp_)
        for (const QarSpecObject::Attribute& attribute : feature.startUp_->attributes_) look(attribute);
    return !isRelation || (!hasOutputs && !ReadsFeatures(feature));
}

bool QarSpecUpdate::ReadsFeatures(const QarSpecObject& feature)
{
    const IID parameter("QarIZebParm");
    const QarISpecAttrTechno_var links = &feature;
    const auto readsFeature = [&](const QarISpecAttrKey_var& key, int index) {
        const QarISpecObject_var input = feature.GetSpecObject(key, index);
        if (!input || input->FindInterface(parameter)) return false;
        QarUnicodeString link;
        return !links || FAILED(links->GetLinkText(key, link, index)) || !link.GetLengthInChar();
    };
    for (const QarSpecObject::Attribute& attribute : feature.attributes_)
        for (int i = 1; attribute.quality == Input && i <= attribute.value.Size(); ++i)
            if (readsFeature(attribute.key, attribute.isList ? i : 0)) return true;
    return false;
}

HRESULT QarSpecUpdate::Update(const std::vector<Feature>& roots, const std::vector<QarVar<QarContainer>>& containers)
{
    Run outermost;
    HRESULT status = S_OK;
    SetWaitingMarks();
    const QarIMfSynchroFailureReportMng_var part = roots.empty() ? Feature() : roots.front();
    const auto fail = [&](QarSpecObject& feature, QarError& error) {
        if (SUCCEEDED(status)) QarError::QarSetLastError(E_FAIL, &error);
        status = E_FAIL;
        if (!part || error.IsReported()) return;
        QarReportFailure(part, error.GetNLSMessage(), &feature);
        error.SetReported();
    };
    const auto update = [&](QarSpecObject& feature) {
        try {
            if (!feature.IsNull()) Update(feature);
        } catch (const QarError::ThrowSmartPtr& error) {
            fail(feature, *error.operator->());
        } catch (const std::bad_alloc&) {
            fail(feature, *QarError::Caught());
        } catch (...) { // from a feature of another library
            fail(feature, *QarTake(NewFailure(feature, "UpdateFailed")));
        }
    };
    for (const Feature& root : roots) update(*root);
    // Listeners may outdate features that have had their turn.
    constexpr int mostRounds = 20;
    std::vector<Feature> all;
    bool isAnyNew = true;
    for (int round = 0; isAnyNew && round < mostRounds; ++round) {
        isAnyNew = false;
        roundHook_();
        for (const QarVar<QarContainer>& container : containers) {
            std::vector<Feature> marked = std::exchange(container->Marked(), {});
            for (const Feature& feature : marked) feature->isListed_ = false;
            std::ranges::sort(marked, {}, [](const Feature& feature) { return feature->placeInContainer_; });
            for (const Feature& feature : marked)
                if (!IsUpToDate(*feature) && !feature->IsNull() && HasTurn(*feature)) update(*feature);
            isAnyNew |= !marked.empty();
            all.insert(all.end(), marked.begin(), marked.end());
        }
    }
    for (const Feature& feature : all)
        if (!IsUpToDate(*feature) && !feature->IsNull()) List(*feature);
    return status;
}
