#pragma once

#include "QarEvaluating.h"
#include "QarFollowing.h"
#include "QarIJuxActivable.h"
#include "QarIParmRestore.h"
#include "QarIPublicationImpacts.h"
#include "QarIRelationEvents.h"
#include "QarIZebManageUndo.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarOneChange.h"
#include "QarUndoHistory.h"
#include "QarZebDescendants.h"
#include "QarZebReaders.h"
#include "QarZebRelationParameters.h"
#include "QarZebRights.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <vector>

class QarRelationEndEvalListener;
class QarZebObstacle;

// A handle on this class asks any object for its relation, which is faster than a cast.
QAR_INTERFACE(QarZebRelation);

// Base of every relation: formulas, rules, checks, laws, constraints, design tables, equivalent dimensions. A relation
// computes its outputs from its inputs. This class knows which parameters these are, keeps the relation in step with
// them, and leaves the computing to the classes that derive from it.
//
// An active relation drives its outputs: nothing else does, and no chain of active relations leads back to it. When an
// input changes, the relation waits (QarZebWaitingRelations) and evaluates once everybody has heard of the change. One
// that isn't synchronous, or that uses other features than parameters, is left to the next update of the document.
//
// What must last is stored in the attributes of the feature. The interfaces are named by the derived classes, in their
// QAR_CLASS.
class QarZebRelation : public QarZebDescendants,
                       public virtual QarIZebRelation,
                       public virtual QarIRelationEvents,
                       public virtual QarIJuxActivable,
                       public virtual QarIParmRestore,
                       public virtual QarIZebManageUndo,
                       public virtual QarIPublicationImpacts,
                       public virtual QarIPublicationImpacts2
{
    QAR_CLASS(QarZebRelation, QarZebDescendants, QarZebRelation)
  public:
    static constexpr bool handsChangesOn = true; // QarEventMethod

    QarZebRelation();
    ~QarZebRelation() override;

    void ChangeComponentState(int from, int to) override;
    // Deletes the feature, or only lets go of everything while its document closes.
    void LetGo(int closing) override;

    // Inputs and outputs. Changing them deactivates the relation, unless that is done by Rework.

    void Add(const QarIZebParm_var& parameter, QarIZebArg::Mode mode) override;
    void Suppress(const QarIZebParm_var& parameter) override;
    void ClearParameters() override;
    // Raises, and changes nothing, for a type that doesn't fit, and for an output that something else drives. The
    // relation stays as active as it was.
    void Replace(const QarIZebParm_var& old, const QarIZebParm_var& replacement) override;

    QarListValQarBaseUnknown_var* Parameters() const override { return parameters_.All(); }
    QarListValQarBaseUnknown_var* InParameters() const override { return &parameters_.In().parameters; }
    QarListValQarBaseUnknown_var* OutParameters() const override { return &parameters_.Out().parameters; }
    QarListValQarBaseUnknown_var* ParametersAndPubs() const override { return parameters_.AllAsStored(); }
    QarListValQarBaseUnknown_var* InParametersAndPubs() const override { return &parameters_.In().AsStored(); }
    QarListValQarBaseUnknown_var* OutParametersAndPubs() const override { return &parameters_.Out().AsStored(); }
    // Those that have changed since the last evaluation.
    QarListValQarBaseUnknown_var* ModifiedParms() const override;
    // Forgets the inputs and outputs that were read from the feature. They are read again when they are needed.
    void EmptyLists();

    // Whether the inputs and outputs include features that are no parameters, placeholders of deleted features, plain
    // parameters as inputs, publications of products.
    int HasFeaturesInside() const { return parameters_.HaveFeatures(); }
    QarZeb::Boolean HasDeletedFeaturesInside() const { return parameters_.HaveDeletedFeatures(); }
    int HasInParametersInside() const;
    int HasTechnoInside() override { return parameters_.HaveLinks(); }
    void ForceTechnoEvaluation() override {}

    // The parameter that stands for an object. True when the object is a plain parameter itself.
    static QarZeb::Boolean ParameterFromSpec(const QarBaseUnknown_var& object, QarIZebParm_var& parameter);
    // The object behind a parameter. True when that is a plain parameter.
    static QarZeb::Boolean UnderlyingSpec(const QarIZebParm_var& parameter, QarBaseUnknown_var& object);
    // Whether both mean the same object. Comparing handles isn't enough: a parameter that stands for a feature is made
    // anew for each caller, and a proxy means its target.
    static bool AreSame(const QarIZebParm_var& a, const QarIZebParm_var& b) { return a == b || Meant(a) == Meant(b); }
    // The object that AreSame compares, for a search among many parameters. Null for null.
    static const QarBaseUnknown* Meant(const QarIZebParm_var& parameter);
    static bool IsOutput(const QarIZebRelation& relation, const QarIZebParm_var& parameter);
    // The feature behind a parameter, also in another document while that is open, and behind a link to what a product
    // publishes. Null for a mere value.
    static QarISpecObject_var FeatureBehind(const QarIZebParm_var& parameter);
    // Puts a copy in the place of a parameter that is being deleted.
    QarIZebParm_var CreateClone(const QarIZebParm_var& parameter);
    // Calls the function, which puts a copy in the place of a parameter by Replace. The relation doesn't follow that:
    // the copy has the same value.
    void TakeCopy(const std::function<void()>& replace);
    // Called when a copy has taken the place of an input. That may have changed right before, and the relation hasn't
    // heard of it, or hasn't had its turn: it has it with the copy.
    void FollowMissedChange();

    // Evaluation

    QarZeb::Boolean CanBeEvaluated() override { return QarZeb::True; }
    // Derived classes call it once they have computed their outputs. Then the relation is up to date, and listeners
    // hear of it. False while texts are only parsed.
    QarZeb::Boolean Evaluate() override;
    // Keeps a feature that the evaluation made. False when the relation doesn't.
    virtual QarZeb::Boolean Keep(const QarISpecObject_var&) { return QarZeb::False; }
    QarZeb::Boolean IsUpdated() override;
    void SetNotUpdated(const QarIZebParm_var& parameter) override { InternalSetNotUpdated(parameter, 0); }
    // An input has changed; null: any of them. A relation that follows changes at once evaluates, any other marks its
    // outputs for the next update. 1 when it has evaluated. `keepFeature` not 0: an update is building the feature, and
    // evaluates the relation itself when the answer is 0.
    int InternalSetNotUpdated(const QarIZebParm_var& parameter, int keepFeature);
    // Whether an update that builds the feature also evaluates the relation. Not when the relation has started that
    // update: it evaluates right after it.
    unsigned char EvaluateDuringUpdate() const { return !isUpdatingItself_; }
    void EvaluateInUpdate();
    // Whether it has followed its inputs in the update. If not, the marks of the feature tell so from now on, which an
    // undo takes back.
    bool EndUpdate();
    // False while its text only runs to find its errors.
    bool IsBeingEvaluated() const { return evaluation_.isUnderWay; }
    // Whether an input or the text has changed since the last evaluation began.
    bool IsOutdatedAgain() const { return evaluation_.isOutdatedAgain; }
    // Marks a relation that has begun to follow its inputs, and counts as up to date before it has its result.
    void MarkIfUnfinished();
    // Whether the last evaluation failed after it had appended to a list, or in a text that empties one to which others
    // add. Another one would append the same again, or make them do so. So there is none before something changes.
    bool WouldRepeatItself() const;
    // Called when the text wants to do something that it may not (QarZebRefusals). Once it may, MayRunAgain tells
    // whether to evaluate the relation for that. Not when it has appended to a list, which the user is told.
    void NoteInterruption() { evaluation_.wasInterrupted = true; }
    bool MayRunAgain() const;
    // A rule that has nothing to follow but that others have emptied its lists fills these again, and leaves alone the
    // others that it only fills. This is called before a text edits one.
    static bool LeavesAlone(const QarBaseUnknown_var& list);
    // Somebody has edited a list that the relation fills from the start.
    void FillAgain(const QarIZebParm_var& list) { FollowLater(list); }
    // Called when a list gets, loses or moves an item, which another run would do again: notes it in all relations
    // whose texts run now.
    static void NoteListEdit();
    // The one whose text runs right now. Null when that of another object does, or none.
    static const QarZebRelation* OfRunningText();
    // The one that follows its inputs right now, and so makes the present changes, itself or by what it calls. Null
    // when the user makes them, or a program.
    static QarZebRelation* AtWork();
    // Whether other texts can call this one, as they call laws and actions. What a call gives then depends on the
    // inputs for which DoCallersRead is true: for a law, all but its formal parameters.
    virtual bool IsCalled() const { return false; }
    virtual bool DoCallersRead(const QarBaseUnknown_var&) const { return false; }
    // What the text does with an object that is among the inputs. Setting its attributes, or filling it as a list,
    // isn't reading, nor is computing with the value of a parameter, of which the relation hears as of its input.
    struct ObjectUse {
        bool isRead = true, isCalled = true, isEmptied = false;
        unsigned details = ~0U; // that it reads: names, comments and so on, which are bits of QarZebNews

        bool IsConcernedBy(QarZebNews news) const
        {
            if (news == QarZebNews::Text) return isRead || isCalled;
            if (news == QarZebNews::Content) return isRead;
            const bool isOfContent = news > QarZebNews::Content;
            return (details & static_cast<unsigned>(news)) || (isOfContent && isRead);
        }
    };
    virtual ObjectUse UseOf(const QarSpecObject&) const { return {}; }
    // Whether the text may set the activity of another relation as its attribute.
    virtual bool Switches(const QarSpecObject&) const { return false; }
    // Lists among the inputs that the text changes by methods such as Append. They are no outputs: several relations
    // may change the same list.
    virtual QarListValQarBaseUnknown_var ChangedLists() const { return {}; }
    // Their features, as far as they have any.
    std::vector<QarVar<QarSpecObject>> StoredChangedLists() const;
    // These, and the inputs that the text gives to actions which set them, or to scripts.
    virtual QarListValQarBaseUnknown_var ChangedInputs() const { return {}; }
    // Whether the parameter is a list, and the text does no more with it than to empty it and to append to it. Then the
    // relation doesn't depend on what others append, nor on the items.
    virtual bool OnlyFills(const QarSpecObject&) const { return false; }
    // Whether the text empties the list, perhaps to fill it from the start.
    virtual bool Empties(const QarSpecObject&) const { return false; }
    bool OnlyAddsTo(const QarSpecObject& list) const { return OnlyFills(list) && !Empties(list); }
    // The same for an input that may stand for a list, also one of another document.
    bool OnlyFillsInput(const QarIZebParm_var& input) const;
    // Whether its text gives the value of the last output.
    virtual bool ComputesOutput() const { return false; }
    // Called in each turn, also while the relation is inactive. A design table reads its changed sheet here.
    virtual void FollowSource() {}
    // Evaluates as soon as all have heard of the present change.
    void HaveTurnNext();
    // The same, but not before a restoration has ended: reactions don't run until then, and have to hear of what isn't
    // as it was saved, such as the values that others have written into the file of a table.
    void HaveTurnOnceRestored();
    // Called at the end of each restoration, for those that have waited for that.
    static void RunOnceRestored();
    virtual void EndRestoration() { HaveTurnNext(); }
    // Whether another run does nothing but compute the outputs from what it reads, as if it were the first.
    virtual bool IsRepeatable() const { return false; }
    // What it runs has another text, so that units may fit now, or not fit for another reason.
    virtual void ForgetUnitMistake() {}
    // Whether it reads and writes no more of what it uses than the values of parameters, and the items of lists.
    virtual bool UsesOnlyValues() const { return false; }
    // Whether each run gives the output a value that doesn't depend on the former one.
    virtual bool SetsAnew(const QarIZebParm_var&) const { return false; }
    // Whether a run changes nothing but parameters and the items of lists, so that it can be taken back.
    virtual bool MayBeTried() const { return true; }
    // One that may be tried runs for the present values, also when it is switched off. What is known of its last
    // evaluation stays, and so does the turn for which it waits. Called while a QarTrial lives.
    void RunInTrial();
    // Whether it reads objects that change without telling it.
    virtual bool MayFindOtherObjects() { return HasFeaturesInside(); }
    // Whether it is active and hasn't followed its inputs yet, as an update will make it do.
    bool WaitsForUpdate() const;
    // Whether all that it needs is there, perhaps as a last value.
    virtual bool CanUseParameters() const { return parameters_.CanBeUsed(); }
    // Whether neither the relation nor any that leads to it waits for an update, nor for an object that does.
    int RelationIsUpToDate() const;
    // Takes over the caller's reference.
    virtual void AddListener(QarRelationEndEvalListener* listener);
    QarZeb::Boolean IsSynchronous() override;
    void SetSynchronous(const QarZeb::Boolean& synchronous) override;
    virtual void CatchEvaluationError(int on);
    virtual int IsEvaluationErrorCatched();

    // The part's own update

    virtual int CanBeIntegratedToUpdate();
    void IntegrateToUpdate(int on) { isIntegratedToUpdate_ = on != 0; }
    int IsIntegratedToUpdate() const { return isIntegratedToUpdate_; }
    HRESULT IntegrateToUpdateProcess(int on) override;
    int IsIntegratedToUpdateProcess() override;

    // Activity

    void Activate() override;
    void Desactivate() override;
    QarZeb::Boolean IsActivated() const override;
    HRESULT IsActivated(int& active) override;
    HRESULT SetActivationStatus(const int& active) override;
    // Carries out a change of the text or the parameters. Meanwhile the relation drives nothing and isn't evaluated,
    // and whoever hears that it is switched off finds all done: it is at the end, when that is the outcome. Else it
    // stays switched on or off, so that nobody who reads that hears of it. An active one then evaluates, or is switched
    // off when something now stands in its way.
    enum class Outcome { AsBefore, Off };
    void Rework(const std::function<void()>& change, Outcome outcome = Outcome::AsBefore);
    // Whether that is for other relations to say: one computes the activity, or has a text that sets it.
    bool IsSwitchedByOthers() const;
    // Whether the relation can be switched on: nothing stands in its way, or only relations that may still be switched
    // off by those that wait for their turn. If not, the obstacle is raised as an error.
    bool MaySwitchOn();
    // The parameter whose value tells whether the relation is active. Made when it is missing.
    QarIZebParm_var ActivityFacet() const override;
    HRESULT ActivityFacet(QarIZebParm_var& activity) override;
    // `check`: 0 when something else drives an output. `apply`: takes the outputs or, without check, lets them go.
    int SetOutParameters(QarZeb::Boolean check, QarZeb::Boolean apply);
    QarZeb::Boolean IsBroken() const override { return QarZeb::False; }

    // Rights

    QarZeb::Boolean IsConst() const override;
    void SetConst(const QarZeb::Boolean& constant) override;
    QarZeb::Boolean IsHidden() const override;
    void SetHidden(const QarZeb::Boolean& hidden) override;
    UserAccessMode UserAccess() const override;
    void SetUserAccess(UserAccessMode mode) override;

    // Children and place

    void Append(const QarISpecObject_var& child) override;
    void RemoveChild(const QarISpecObject_var& child) override;
    QarISpecAttrKey_var CompAttrKey() override;
    QarIParmPublisher_var Root() override;

    // Events

    const char* GetChangeVisuNotification() const override { return "OnChangeVisu"; }
    const char* GetEvaluateNotification() const override { return "OnEvaluate"; }
    const char* GetDeleteNotification() const override { return "OnDelete"; }
    void SendChangeVisuNotification() override;
    void ChangeVisuForOut() const;
    // The relation, its outputs and its father are shown anew.
    void ShowEvaluated();
    int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method, const char* tag,
                        void* data) override
    {
        return QarZebNaming::AddSubscription(publisher, event, method, tag, data);
    }
    int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                              void* data = nullptr) override
    {
        return QarZebNaming::RemoveSubscriptionsOn(publisher, event, tag, data);
    }
    int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag) override
    {
        return QarZebNaming::RemoveInterfaceSubscriptions(publisher, tag);
    }

    // Loading and undo

    void Restore() override;
    // Lets go of the parameters; `keepOutputs` not 0: still drives its outputs.
    virtual void UndoCreate(unsigned char keepOutputs);
    void SuppressEvents() override;
    void RestoreEvents() override;

    // Publications of products

    void WarnOrDelete(QarBaseUnknown* owner) override;
    void ChangePath(QarBaseUnknown_var&, int) override {}
    void ChangePath(QarBaseUnknown_var& publication, QarBaseUnknown_var& product, int depth) override;
    void ChangePubName(QarUnicodeString&, QarBaseUnknown_var&) override {}
    void ChangePubName(QarUnicodeString& newName, QarBaseUnknown_var& publication,
                       QarBaseUnknown_var& product) override;
    void Reconnect() override;
    void GetInformation(QarUnicodeString& type, QarUnicodeString& name, QarUnicodeString& product) override;
    QarBaseUnknown* GetPublication() override { return nullptr; }

  protected:
    // Null once it is deleted.
    QarSpecObject* Feature() const { return feature_; }
    // The parameter in that attribute of the feature; null when it is missing.
    QarIZebParm_var OwnParameter(const QarISpecAttrKey_var& key) const
    {
        return feature_ ? QarIZebParm_var(feature_->GetSpecObject(key)) : NULL_var;
    }
    // False without value.
    static bool IsTrue(const QarIZebParm_var& parameter);
    // Whether the feature was made by itself, not copied as part of something else. In some containers such copies
    // count, too.
    static bool LivesForItself(const QarISpecObject_var& feature);

    // Inputs and outputs

    const QarZebRelationParameters& UsedParameters() const { return parameters_; }
    // Whether the object is one of another document.
    bool LiesElsewhere(const QarBaseUnknown_var& object) const;
    // Has the relation read its parameters anew when the next document is opened, or else when one is closed.
    void WatchDocuments(bool opening);
    // Called when an evaluation has kept a feature: HasFeaturesInside is true from then on.
    void NoteFeatureInside() { parameters_.NoteFeature(); }
    // Whether the relation listens to the events of its inputs and outputs.
    bool IsSubscribed() const { return parameters_.AreWatched(); }
    void SetSubscribed(bool isSubscribed) { parameters_.SetWatched(isSubscribed); }
    // Begin and end listening to a parameter. `stored`: the object that the feature keeps for it. Mode: 1 input, 2
    // output.
    virtual void InsertCB(const QarIZebParm_var& parameter, int mode, int isParameter,
                          const QarISpecObject_var& stored);
    virtual void RemoveCB(const QarIZebParm_var& parameter, int mode, int isParameter,
                          const QarISpecObject_var& stored);
    virtual void OnParameterDeletion(const QarIZebParm_var& parameter);
    // Whether a deleted input leaves a copy of itself.
    virtual QarZeb::Boolean DoWeClone() const { return QarZeb::False; }
    // Whether the parameter is published by a product, or wrapped.
    int ParmIsaPublication(const QarIZebParm_var& parameter) const;
    // From now on the relation hears when the publication, or one of the `depth` products on the way to it, is renamed
    // or deleted.
    virtual void PutInverseLink(const QarBaseUnknown_var& publication, int depth);

    // Evaluation

    // How far the relation has followed its inputs.
    struct Evaluation {
        bool isDue = false; // must evaluate, even if the feature counts as up to date
        bool isUnderWay = false;
        bool isOutdatedAgain = false; // an input or the text has changed since the evaluation began
        bool isWaiting = false;       // for its turn (QarZebWaitingRelations)
        bool mayHaveFollowed = false; // waits only because of an undo or an opening
        bool isReader = false;        // reads an object that has changed, and hasn't followed that yet
        bool hasNews = false;         // to follow, besides what ModifiedParms tells
        bool wasRefused = false;      // in this evaluation: an output has kept another value
        bool hasFailed = false;       // until an input changes or the next evaluation begins
        bool hasAppended = false;     // in the last evaluation, to a list, or taken out or moved an item
        bool wasInterrupted = false;  // likewise: it couldn't do all that it wanted
        unsigned exchanges = 0;       // of undo, when it began
        // The lists that it fills again, if others have emptied them, and it has nothing else to follow.
        QarListValQarBaseUnknown_var emptied{};
    };
    Evaluation evaluation_;

    // Lives while the relation evaluates. All that follow what it changes have their turns afterwards, and it may be
    // among them: listeners may change its inputs. They may also delete the relation, which is held until then. Does
    // nothing within another one.
    class UnderWay
    {
      public:
        explicit UnderWay(QarZebRelation& relation)
        {
            if (!relation.evaluation_.isUnderWay) outermost_.emplace(relation);
        }

      private:
        struct Outermost {
            explicit Outermost(QarZebRelation& begun) : relation(&begun), evaluation(begun.evaluation_)
            {
                evaluation.isUnderWay = true;
                evaluation.isOutdatedAgain = evaluation.hasAppended = evaluation.wasInterrupted = false;
                evaluation.hasFailed = false;
                evaluation.exchanges = QarUndoHistory::Exchanges();
            }
            Outermost(const Outermost&) = delete;
            ~Outermost() { evaluation.isUnderWay = false; }

            const QarBaseUnknown_var relation;
            const QarFollowing following{QarFollowing::Relations};
            const QarOneChange untilItEnds;
            const QarEvaluating evaluating;
            Evaluation& evaluation;
        };
        std::optional<Outermost> outermost_;
    };

    // Ends an evaluation that has failed. The relation tries again when an input changes or the document is updated.
    // Until then the output of a formula, and the result of a check, have no value.
    virtual void EndInFailure();
    // Ends one that an undo has taken back. What the relation had followed before is there again.
    void EndUndone();
    // Whether an undo has just taken back what the relation waits for. A program that would do the same again, such as
    // append to a list, doesn't run then.
    bool HasNothingLeftToFollow() const;
    bool EmptiesWhatOthersFill() const;
    // Stores for the next update whether the failed evaluation had appended to a list (WouldRepeatItself).
    void NoteFailure();
    // Called for a relation that would append again and again: it counts as failed, so that no update goes on with
    // that.
    void GiveUpAppending();
    // Whether it is a program that does more each time it runs, such as to append to a list, to add to its own last
    // result, or to tell the user something.
    bool IsUnrepeatableProgram() const;
    // Whether such a one has run for these very inputs. While documents open or take steps back, others follow even if
    // nothing has changed for them.
    bool HasRunForTheseInputs() const;
    // Notes for which inputs it has run; 0: it runs again in any case.
    void NoteFollowedInputs(int digest);
    int DigestOfInputs() const;
    // While other documents are closed.
    bool MayMissChanges() const;
    // Whether nothing else can make it necessary to run again.
    bool IsAllInDigest() const;
    // Notes whether outputs have refused values in the present error scope. If so, the next update tries again.
    void NoteRefusals();
    // Gives the outputs this value. A refusal becomes an error of this relation.
    void Give(QarListValQarBaseUnknown_var outputs, const QarIZebInst_var& value);
    // At the end of each evaluation, also of one that failed.
    void CallListeners();
    // Marks the feature: the relation hasn't followed its inputs yet. Documents keep the mark, and an undo puts it
    // back.
    void SetOutdated();
    // Called when a rule begins to run.
    QarListValQarBaseUnknown_var FindEmptiedLists() const;
    // Before it follows a change: drops what was made from its former inputs, such as the curve of a law.
    virtual void ForgetWhatItGave() {}

    // What each evaluation asks of the attributes.
    struct Settings {
        unsigned version = ~0U; // of the attributes that say so
        bool isSynchronous = false, hasIntermediates = false;
    };
    const Settings& GetSettings() const
    {
        static constexpr Settings none;
        if (!feature_) return none;
        return settings_.version == feature_->VersionOfAttributes() ? settings_ : ReadSettings();
    }

    // Activity

    // Whether the relation could be active beside those that are active now. If not, the obstacle is raised as an
    // error.
    bool MayBeActive();
    bool LeadsToItself() const;
    // Whether an active relation takes its outputs for itself. One that has lost a parameter which it can't do without
    // leaves them to others.
    virtual bool DrivesOutputs() const { return true; }
    // Called before the relation gets other parameters.
    void StandBack();

    // Events

    // Sends one of the relation's events to those who listen.
    void Tell(const char* event) const;
    // Set while a change is made in several steps.
    bool areDisplayEventsOff_ = false;

    // Rights

    QarZebRights GetUAV() const;
    void SetUAV(const QarZebRights& rights);

  private:
    friend class QarZebObjectReaders;
    friend class QarZebObstacle;
    friend class QarZebRelationOrder;
    friend class QarZebRelationParameters;
    friend class QarZebWaitingRelations;

    // Each part has a source file of that name, such as QarZebRelationEntries.cpp.

    // Entries of the inputs and outputs

    // Takes out an entry, or puts another object in its place.
    void Exchange(QarIZebArg::Mode mode, int position, const QarBaseUnknown_var& successor, const char* occasion);
    bool FitsInPlaceOf(const QarIZebParm_var& old, const QarIZebParm_var& replacement);
    void PutInPlaceOf(const QarIZebParm_var& old, const QarIZebParm_var& replacement);
    void ReleaseProxies(const char* occasion);
    void ClearRelativeParameters();
    void RestoreRelativeParameters();

    // Publications

    void TellPublicationOf(const QarIZebParm_var& link, const QarBaseUnknown* leaving = nullptr);
    void TellPublications(const QarBaseUnknown* leaving = nullptr);
    void LeavePublications();
    // When a link or a publication goes: the relation leaves all publications, and tells the remaining ones anew.
    void RenewPublications(const QarBaseUnknown* leaving = nullptr);

    // Evaluation

    const Settings& ReadSettings() const;
    // SetNotUpdated while others are still being told of the change: it waits for its turn instead of evaluating.
    void FollowLater(const QarIZebParm_var& parameter);
    // Notes that an input has changed. Whether the relation then evaluates without waiting for an update.
    bool MustFollow(const QarIZebParm_var& parameter, int keepFeature);
    void NoteModified(const QarIZebParm_var& parameter);
    // It has followed all.
    void ForgetNews();
    // After an undo, and when the document is opened.
    void RestoreNews();
    void NoteChangeMeanwhile();
    // After the evaluation that is under way, which doesn't follow the last change.
    void HaveAnotherTurn();
    bool EvaluatesAtOnce() const;
    void UpdateFeature();
    void EvaluateAtOnce(int keepFeature);
    void MarkOutputs();
    void EvaluateNext();
    // Without waiting for its turn. Meanwhile the first output takes any value.
    void ForceEvaluate();
    bool AreInputsUptodate() const;
    // Its turn among those whose inputs have changed.
    void HaveTurn();

    // Activity, which is the value of a parameter, and the outputs that an active relation drives

    QarIZebParm_var ExistingActivity() const;
    void Follow(const QarIZebParm_var& activity);
    void LeaveActivity();
    void FollowActivity();
    // Called when the relation was switched off, and has let its outputs go.
    virtual void HasBeenSwitchedOff() {}
    // Takes its place among the active ones when there is no obstacle.
    std::optional<QarZebObstacle> TryToActivate();
    void Postpone();
    // Called when the relation may read something else than before, such as new items of a list. If that closes a loop,
    // it is switched off.
    void TakePlaceAnew();
    bool IsTakenByOther(const QarIZebParm_var& output) const;
    QarListValQarBaseUnknown_var OutputsOfOthers();
    // Called when the relation may have got other parameters. If it is active, it drives its outputs, or is switched
    // off when something now stands in its way.
    void TakeOutputs();
    void GiveWay();
    // Listens for the target of an output to be unloaded, or to be loaded if it isn't there.
    void FollowProxy(const QarIProxyParmEvents_var& proxy, bool isLoaded);
    void LeaveProxy(const QarIProxyParmEvents_var& proxy);

    // Events of its parameters

    // Begins or ends listening to all inputs and outputs.
    void GereCBSurParameters(QarZeb::Boolean on);
    // The same for the parameters by themselves, or for that one alone.
    void ListenToParameters(bool on, const QarBaseUnknown_var& only = NULL_var);
    void TellOfDeletion() const;
    void PutPlaceholder(const QarISpecObject_var& deleted, const QarIZebParm_var& placeholder);
    void RespondingToActivity(const char*, void*, QarNotification* notification, void*, int);
    void RespondingToActivityDeletion(const char*, void*, QarNotification*, void*, int) { Desactivate(); }
    void RespondingToChangeNotif(const char*, void*, QarNotification* notification, void*, int);
    void RespondingToDeleteNotif(const char*, void*, QarNotification* notification, void*, int);
    void RespondingToDeleteFeatureNotif(const char*, void*, QarNotification* notification, void*, int);
    void LeaveChangesOf(const QarIParmEvents_var& parameter);
    void FollowOnlyChangesForAll(const QarIParmEvents_var& list);
    void RespondingToFeatureUpdateNotif(const char*, void*, QarNotification*, void*, int);
    void RespondingToLoadProxyTarget(const char*, void* publisher, QarNotification*, void*, int);
    void RespondingToUnLoadProxyTarget(const char*, void* publisher, QarNotification*, void*, int);
    void RespondingToTargetDeletion(const char*, void*, QarNotification*, void*, int);
    void RespondingToRemoveContainer(const char*, void*, QarNotification*, void*, int);
    void OnContainerOpenForRestore(const char*, void*, QarNotification*, void*, int);
    void OnDocumentRemoveForRestore(const char*, void*, QarNotification*, void*, int);

    // Copies that stand in for what was deleted in other documents

    struct KeptStandIn {
        QarVar<QarSpecObject> original, standIn;
        QarIZebParm_var copy;
        std::vector<QarVar<QarSpecObject>> absentItems;
    };

    bool PutStandIn(const QarVar<QarSpecObject>& deleted, const std::function<QarISpecObject_var()>& make);
    void KeepStandIns();
    bool PutMissingStandIns();
    // Null for none.
    const KeptStandIn* KeptFor(const QarVar<QarSpecObject>& deleted) const;
    QarISpecObject_var MakeStandInAgain(const QarVar<QarSpecObject>& deleted);
    void DropIdleStandIns();
    // Of other documents, whose proxies know the last value.
    int CountDeletedInputs() const;
    void FollowDeletedInputs();

    // Restore, and other documents that hold parameters

    // Reads the inputs and outputs anew and listens to them, without an evaluation.
    void LightRestore();
    void RestoreActive();
    bool MayHaveMissedChange();
    bool MayHaveMissedObject();
    bool IsComplete();
    // Whether its document is closed, or that of the object for which it stands.
    static bool IsAway(const QarIZebParm_var& parameter);
    void WatchDocumentOf(const QarIZebParm_var& parameter);
    bool IsInOtherContainer(const QarIZebParm_var& parameter) const;
    bool SameContainer() const;

    // Among the active relations, kept by QarZebRelationOrder.
    struct Place {
        QarZebRelation *before = nullptr, *after = nullptr;
        std::uint64_t number = 0;   // grows from one to the next; 0: none
        bool hasOtherItems = false; // in a list that it reads: it may have to stand further behind
        bool closesLoop = false;    // and so stands before a relation that it depends on
        bool isAsleep = false;      // off, but another relation may switch it on
        // Those that switch it on and off, or empty a list to which it only adds, but that it leads to.
        std::vector<const QarZebRelation*> untiedFrom;
    };
    // What is known of its activity parameter.
    struct Activity {
        bool isFollowed = false;  // the relation hears of its changes, and so knows the value
        bool isOn = false;        // that value
        bool isPostponed = false; // switched on in its turn: what is in its way may be off by then
        bool isKept = false;      // while Rework changes the relation
        bool standsBack = false;  // meanwhile, since it may have got other parameters
    };

    bool isIntegratedToUpdate_ = false;
    bool isKnownToPublications_ = false; // or waits for one
    bool isRestoringItself_ = false;     // while a document opens
    bool isUpdatingItself_ = false;      // has started an update of its feature, and evaluates next
    bool isTakingCopy_ = false;
    Activity activity_;
    // What each evaluation touches is together.
    std::vector<QarVar<QarRelationEndEvalListener>> listeners_;
    mutable QarListValQarBaseUnknown_var modified_;
    mutable Settings settings_;
    QarSpecObject* feature_ = nullptr;
    Place place_;
    unsigned turns_ = 0, run_ = 0;   // how often it had its turn, and in which run
    mutable unsigned doubtedIn_ = 0; // number of the last search that found a waiting relation which leads here
    QarZebRelationParameters parameters_;
    std::vector<KeptStandIn> keptStandIns_; // copies of those that an undo may take away
    int deletedInputs_ = 0;                 // since it has filled its lists
};
