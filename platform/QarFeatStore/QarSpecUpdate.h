#pragma once

#include "QarSpecObject.h"

#include <any>
#include <memory>

// Keeps features up to date.
//
// A feature depends on those in its attributes of quality Input, and on its drivers: the features that have it in an
// attribute of quality Output. When one is outdated, all that depends on it is in doubt. These marks spread from
// feature to feature, and stop at those that have one already. A feature that comes to depend on a marked one is
// marked, too.
//
// An update builds outdated features and those in doubt. One that follows the values of its inputs by itself has
// something to do only when it is outdated.
//
// Most relations follow a changed input before anybody asks whether they are up to date. So the marks for these wait:
// they are only set, and run on, when somebody asks, or when those that could follow have done so.
//
// Chains may have any length: nothing here recurses.
class QarSpecUpdate
{
  public:
    enum Quality { Neutral = 0, Input = 1, Output = 2 };

    static bool IsUpToDate(const QarSpecObject& feature)
    {
        SetWaitingMarks();
        return HasNoMark(feature);
    }
    static bool IsOutdated(const QarSpecObject& feature) { return IsToBeBuilt(feature) || HasFailed(feature); }
    static bool HasFailed(const QarSpecObject& feature) { return feature.state_ == QarSpecState::Failed; }
    // The same for a relation that is about to follow, or the input of one: others that will follow by themselves count
    // as up to date, with all that depends on them.
    static bool IsReady(const QarSpecObject& feature) { return HasNoMark(feature) && !feature.isMarkWaiting_; }
    // The feature is to be built by the next update. All that depends on it is in doubt until then.
    static void Mark(QarSpecObject& feature) { Mark(std::vector{&feature}); }
    static void Doubt(QarSpecObject& feature) { Doubt(std::vector{&feature}); }
    static void TakeAsUpdated(QarSpecObject& feature);
    // The feature has followed its inputs as they are now. What these depend on may not be up to date yet.
    static void TakeAsFollowed(QarSpecObject& feature);
    // An outdated feature can't be brought up to date before something changes, though each update tries.
    static void TakeAsFailed(QarSpecObject& feature);
    // Called after an undo, which has changed these features, but nothing in other documents. Marks features that
    // depend on each other across documents, since they may not fit any more, and tells the engine.
    static void TakenBack(const std::vector<QarSpecObject*>& features);
    // What the engine hands over when it loads: lets those of these features follow that do so by themselves.
    static void SetMisfitHook(void (*hook)(const std::vector<QarSpecObject*>& misfits)) { misfitHook_ = hook; }
    // What the engine hands over when it loads: marks those in other documents that have found any of these features by
    // themselves.
    static void SetFinderHook(void (*hook)(const std::vector<QarSpecObject*>& takenBack)) { finderHook_ = hook; }
    // The changed features and those that have followed the change at once, of which no mark tells. Each once.
    static std::vector<QarSpecObject*> WithFollowers(const std::vector<QarVar<QarSpecObject>>& changed);
    // Called when a parameter turns out to have a value of which nobody has heard. Marks it, what reads it and what
    // drives it.
    static void FoundChanged(QarSpecObject& parameter);
    // For a feature that mostly follows its changed inputs by itself.
    static void LetMarksWait(QarSpecObject& feature);
    // Features that mostly follow by themselves, but haven't this time, and wait for the next update. Costs what was
    // marked since it was last asked, and what isn't up to date.
    static std::vector<QarVar<QarSpecObject>> FindLeftBehind(QarContainer& container);
    // Grows with each mark that is set or taken away. While it stays the same, nobody else is left behind.
    static unsigned MarkChanges()
    {
        SetWaitingMarks();
        return markChanges_;
    }
    // For a feature that runs only when it is called, and has what it reads updated then. Until that it depends on
    // nothing, and drives nothing.
    static void WaitForCalls(QarSpecObject& feature) { feature.waitsForCalls_ = true; }
    static bool WaitsForCalls(const QarSpecObject& feature) { return feature.waitsForCalls_; }
    // What the engine hands over when it loads: called between the rounds of an update. Answers whether it has marked
    // anything, for which there must be another one.
    static void SetRoundHook(bool (*hook)()) { roundHook_ = hook; }
    static void SetWaitingMarks()
    {
        if (doMarksWait_) [[unlikely]]
            MarkThoseThatWait();
    }
    // What the engine hands over when it loads: adds the features that may not fit any more, because they depend on
    // each other through the publications of a product.
    static void SetPublicationHook(void (*hook)(QarSpecObject& takenBack, std::vector<QarSpecObject*>& outdated))
    {
        publicationHook_ = hook;
    }
    // A parameter has a new value: what depends on it is marked, not the parameter itself, unless it waits for its
    // driver.
    static void ValueChanged(QarSpecObject& parameter);
    // The same for a list that has other items: it doesn't concern who only fills it.
    static void ItemsChanged(QarSpecObject& list);
    // What the engine hands over when it loads: whether a relation that refers to a list may read its items. One that
    // doesn't isn't asked again.
    static void SetItemReaderTest(bool (*mayReadItems)(const QarSpecObject& relation, const QarSpecObject& list))
    {
        mayReadItems_ = mayReadItems;
    }

    // All updates that are asked for while one lives are one.
    class OneUpdate;
    // What the hooks note of the present update. It goes with it.
    static std::any& Notes();
    static bool IsUnderWay() { return Number(); }
    // Another one for each update; 0 when none is under way.
    static unsigned Number();
    // Whether the attribute's owner is the proxy of what it refers to.
    static bool IsOfProxy(const QarISpecAttrKey* key);
    // Whether who uses the owner of the attribute uses what that refers to: the items of a list, or a proxy's target.
    static bool IsOfStandIn(const QarISpecAttrKey* key);
    // The lists that hold any of the features, and the proxies, also of each other. Each once.
    static std::vector<QarSpecObject*> StandInsFor(std::vector<const QarSpecObject*> features);
    // What the feature drives or is read by.
    static std::vector<QarSpecObject*> Dependents(QarSpecObject& feature);
    // Brings it up to date after what it depends on. Errors of a build pass; the feature then stays marked.
    static void Update(QarSpecObject& feature);
    static void Build(QarSpecObject& feature);
    // The same for a feature that is about to follow its inputs by itself. These are up to date, and it needs no build.
    static void UpdateItself(QarSpecObject& feature);
    // For a build that has told of its failure by itself: what waits for the feature goes on, and the next update tries
    // again.
    static void TryAgainNextTime(QarSpecObject& feature);
    // The same as Mark for a feature that may have read by now what has changed: an update that is building it builds
    // it again.
    static void MarkAgain(QarSpecObject& feature);
    // For a build during which somebody has outdated the feature again, and perhaps others that it depends on.
    static void BuildAgain(QarSpecObject& feature);
    // The features given, then all others that are not up to date, container by container. After a failure it goes on
    // with the next one; the answer is then E_FAIL, and the first error is the last error of the process. The first
    // root hears of each, when it answers QarIMfSynchroFailureReportMng.
    static HRESULT Update(const std::vector<QarVar<QarSpecObject>>& roots,
                          const std::vector<QarVar<QarContainer>>& containers);

    // Notes a feature that isn't up to date for the next update of its document.
    static void List(QarSpecObject& feature);
    static void NoteMarkChange() { ++markChanges_; }

  private:
    class Misfits;
    class Run;

    using Features = std::vector<QarVar<QarSpecObject>>;

    // The member tells whether the list has the feature.
    static void ListOnce(Features& list, bool QarSpecObject::*isListed, QarSpecObject& feature);
    static void Keep(bool (*belongsThere)(const QarSpecObject&), Features& list, bool QarSpecObject::*isListed);
    static bool HasNoMark(const QarSpecObject& feature) { return feature.state_ == QarSpecState::UpToDate; }
    static bool HasMark(const QarSpecObject& feature) { return !HasNoMark(feature); }
    static bool FollowsByItself(const QarSpecObject& feature)
    {
        return feature.letsMarksWait_ && !feature.waitsForCalls_;
    }
    static bool IsLeftBehind(const QarSpecObject& feature)
    {
        return FollowsByItself(feature) && feature.state_ == QarSpecState::Outdated;
    }
    static bool IsToBeBuilt(const QarSpecObject& feature)
    {
        return feature.state_ == QarSpecState::Outdated || feature.isMarkWaiting_;
    }
    static std::vector<QarVar<QarSpecObject>>& MarksThatWait();
    static void MarkLater(QarSpecObject& feature);
    static void MarkThoseThatWait();
    static void Mark(const std::vector<QarSpecObject*>& features);
    static void Doubt(std::vector<QarSpecObject*>&& features);
    // Adds what depends on the feature and isn't marked yet.
    static void Outdate(QarSpecObject& feature, std::vector<QarSpecObject*>& behind);
    static void AddBehind(QarSpecObject& feature, std::vector<QarSpecObject*>& behind);
    template <class Visitor>
    static void ForEachDependent(QarSpecObject& feature, Visitor visit);
    static bool IsFollower(const QarIncomingReferences::Reference& reference)
    {
        return reference.quality == Input && !reference.owner->waitsForCalls_;
    }
    template <class Visitor>
    static void ForEachOutput(QarSpecObject& feature, Visitor visit);
    // Those that depend on what the list holds.
    template <class Visitor>
    static void ForEachItemReader(QarSpecObject& list, Visitor visit);
    // What a feature reads and a list holds, also what is deleted or in a closed document.
    template <class Visitor>
    static void ForEachInputOrItem(const QarSpecObject& feature, Visitor visit);
    template <class Visitor>
    static void ForEachInput(const QarSpecObject& feature, Visitor visit);
    template <class Visitor>
    static void ForEachDriver(const QarSpecObject& feature, Visitor visit);
    template <class Walk>
    static void MarkDependents(QarSpecObject& parameter, Walk forEach);
    static void TellUpdated(QarSpecObject& feature);
    static void SetState(QarSpecObject& feature, QarSpecState state);
    // Adds what reads or drives the features, but not what they read themselves.
    static void AddNeighbours(const std::vector<QarSpecObject*>& features, std::vector<QarSpecObject*>& neighbours);
    static bool IsBusy(const QarSpecObject& feature);
    static bool HasTurn(const QarSpecObject& feature);
    // Whether it reads features that are no parameters. What a product publishes counts as a parameter.
    static bool ReadsFeatures(const QarSpecObject& feature);

    static inline bool (*roundHook_)() = [] { return false; };
    static inline bool doMarksWait_ = false;
    static inline unsigned markChanges_ = 0;
    static inline bool (*mayReadItems_)(const QarSpecObject& relation, const QarSpecObject& list) = nullptr;
    static inline void (*misfitHook_)(const std::vector<QarSpecObject*>& misfits) = nullptr;
    static inline void (*finderHook_)(const std::vector<QarSpecObject*>& takenBack) = nullptr;
    static inline void (*publicationHook_)(QarSpecObject& takenBack, std::vector<QarSpecObject*>& outdated) = nullptr;
};

class QarSpecUpdate::OneUpdate
{
  public:
    OneUpdate();
    OneUpdate(const OneUpdate&) = delete;
    ~OneUpdate();

  private:
    const std::unique_ptr<Run> run_;
};
