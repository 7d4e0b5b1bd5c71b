/*
 * Decides when a relation runs, whether at once, in its turn among the waiting relations or in the
 * next update, and records how the run ended. A changed input passes through MustFollow, which
 * notes it and either asks for an evaluation or leaves marks behind. EvaluateAtOnce and
 * EvaluateInUpdate lead to Evaluate, while EndInFailure and EndUndone close the runs that don't
 * get that far. The flags in evaluation_ live as long as the object does; the marks of
 * QarSpecUpdate and the two properties of the feature keep what has to be known later.
 */
#include "QarZebRelation.h"

#include "QarCallListener.h"
#include "QarContainer.h"
#include "QarDocument.h"
#include "QarDuvErrorManager.h"
#include "QarDuvEvaluationError.h"
#include "QarDuvList.h"
#include "QarFollowing.h"
#include "QarIJuxAction.h"
#include "QarIOsmUpdate.h"
#include "QarIParmManipulator.h"
#include "QarIProxyObject.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttribute.h"
#include "QarISpecUpdate.h"
#include "QarIZebInst.h"
#include "QarJUXDuvValueError.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarMsgCatalog.h"
#include "QarOneChange.h"
#include "QarRelationEndEvalListener.h"
#include "QarSpecUpdate.h"
#include "QarUserStop.h"
#include "QarZebContext.h"
#include "QarZebEvalContextImpl.h"
#include "QarZebExprServices.h"
#include "QarZebFoundObjects.h"
#include "QarZebObjectReaders.h"
#include "QarZebObstacle.h"
#include "QarZebRelationNeighbours.h"
#include "QarZebRelationsToUpdate.h"
#include "QarZebRunningText.h"
#include "QarZebServices.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebStopEvaluationError.h"
#include "QarZebSwitches.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

// What is common to all evaluations

QarZeb::Boolean QarZebRelation::Evaluate()
{
    // A forced parse leaves isDue and the feature's mark as they are. Otherwise a refused value
    // counts as a failure and an undisturbed run as followed. If an input changed during the run,
    // the mark stays untouched, so that the relation isn't taken for up to date.
    if (!QarJuxServices::IsParseForced()) {
        evaluation_.isDue = false;
        if (feature_ && evaluation_.wasRefused) {
            NoteFailure();
            QarSpecUpdate::TakeAsFailed(*feature_); // the next update tries again, and tells it again
        } else if (feature_ && !evaluation_.isOutdatedAgain) {
            QarSpecUpdate::TakeAsFollowed(*feature_);
        }
    }
    // Has to be asked here, before wasRefused is reset below.
    const bool mayMissChanges = feature_ && !evaluation_.wasRefused && MayMissChanges();
    // Remembers the inputs of a run that shouldn't be repeated for the same ones. If the program
    // has appended nothing and reads more than the digest covers, 0 is stored instead.
    // HasRunForTheseInputs takes that as no match, so the program runs again.
    if (mayMissChanges && (evaluation_.hasAppended || IsUnrepeatableProgram()))
        NoteFollowedInputs(evaluation_.hasAppended || IsAllInDigest() ? DigestOfInputs() : 0);
    // A change during the run belongs to the next one: the relation then goes on waiting, and
    // modified_ and hasNews are kept for that run.
    if (!evaluation_.isOutdatedAgain) {
        evaluation_.isWaiting = evaluation_.isReader = false;
        ForgetNews();
    }
    // Stands after ForgetNews, which would clear hasNews, and before wasRefused is reset. After a
    // refused value FindEmptiedLists then gives an empty list, as if anything might have changed.
    evaluation_.hasNews |= evaluation_.wasRefused;
    evaluation_.wasRefused = evaluation_.hasFailed = false;
    if (feature_) QarZebFoundObjects::NoteEvaluation(*feature_);
    Tell(GetEvaluateNotification());
    CallListeners();
    // Asked after the listeners were called, so an evaluation that one of them has started counts
    // in the result.
    return IsUpdated();
}

// What was written before the error stays written. If who heard of it has undone something, the relation tries again:
// the former result, which goes now, may have been there again.
void QarZebRelation::EndInFailure()
{
    if (feature_ && evaluation_.exchanges != QarUndoHistory::Exchanges()) QarZebWaitingRelations::Add(*this);
    // With hasNews set, the next run can't restrict itself to the lists in modified_.
    evaluation_.hasFailed = evaluation_.hasNews = true;
    NoteFailure();
    const bool wasDue = std::exchange(evaluation_.isDue, false); // the feature tells it from now on, also after an undo
    // A relation that was neither due nor outdated keeps the mark it has.
    if (feature_ && (wasDue || QarSpecUpdate::IsOutdated(*feature_))) QarSpecUpdate::TakeAsFailed(*feature_);
    evaluation_.wasRefused = false;
    if (!evaluation_.isOutdatedAgain) evaluation_.isWaiting = evaluation_.isReader = false;
    CallListeners();
}

// Drops the state of the run without noting a failure: neither the mark of the feature nor its
// properties are written. The relation gets another turn, except where the undo has left a program
// in a state that it has already followed.
void QarZebRelation::EndUndone()
{
    evaluation_.isDue = evaluation_.wasRefused = evaluation_.hasFailed = evaluation_.hasAppended = false;
    ForgetNews();
    if (feature_ && !HasNothingLeftToFollow()) QarZebWaitingRelations::Add(*this);
    CallListeners();
}

// The marks are as they were before the changes that were taken back.
bool QarZebRelation::HasNothingLeftToFollow() const
{
    // Needs feature_, which both callers have tested.
    const QarUndoHistory* history = feature_->Container() ? feature_->Container()->History() : nullptr;
    if (!history || !history->HasJustExchanged() || evaluation_.isDue) return false;
    return IsUnrepeatableProgram() && !QarSpecUpdate::IsOutdated(*feature_);
}

// Tells the programs for which a second run on the same inputs isn't the same as one.
// HasNothingLeftToFollow spares them a run after an undo, and Evaluate stores a digest for them.
bool QarZebRelation::IsUnrepeatableProgram() const
{
    return QarZebExprServices::IsKind(Type(), QarZebContext::RelationExpPgType) && !IsRepeatable();
}

// Whether the failed evaluation has appended to a list. A property of the feature, like the failure: it has to be known
// when the document is opened again, and after an undo.
static const QarUnicodeString& HasAppended()
{
    // Allocated and not deleted, so that the name is still there for code that runs while static
    // objects are destroyed.
    static const auto& property = *new QarUnicodeString("HasAppended");
    return property;
}

// Writes the property when its value differs, so that a repeated failure doesn't touch the
// feature. For example, hasAppended true with a stored 0 writes 1, and a later failure that
// appended nothing writes 0 again.
void QarZebRelation::NoteFailure()
{
    const int hasAppended = evaluation_.hasAppended;
    int former = 0;
    if (!feature_ || FAILED(feature_->GetProperty(HasAppended(), former)) || hasAppended == former) return;
    feature_->SetProperty(HasAppended(), hasAppended);
}

void QarZebRelation::GiveUpAppending()
{
    if (!feature_) return;
    NoteFailure();
    QarSpecUpdate::TakeAsFailed(*feature_);
}

// The failure mark has to be tested first. A successful run doesn't reset the property, so a 1 may
// remain from an earlier failure and means nothing once the relation has succeeded.
bool QarZebRelation::WouldRepeatItself() const
{
    if (!feature_ || !QarSpecUpdate::HasFailed(*feature_)) return false;
    int hasAppended = 0;
    feature_->GetProperty(HasAppended(), hasAppended);
    return hasAppended || EmptiesWhatOthersFill();
}

// True if another run would throw out what others have put in. Say this relation empties a list
// and an activated one adds to it without emptying it: then the result is true. If the other
// empties the list as well, it doesn't count, and for the same reason the relation itself doesn't
// when it is among the writers.
bool QarZebRelation::EmptiesWhatOthersFill() const
{
    return std::ranges::any_of(StoredChangedLists(), [this](const QarVar<QarSpecObject>& list) {
        const auto onlyAdds = [&](const QarZebRelation* writer) {
            return writer->IsActivated() && !writer->Empties(*list);
        };
        return Empties(*list) && std::ranges::any_of(QarZebWritersOf(list), onlyAdds);
    });
}

// Turns isDue, which is a mere member, into a mark on the feature before the document is written.
// A relation that hasn't appended becomes outdated and can run later. One that is in the middle of
// a run and has appended is stored as failed, with the property that makes WouldRepeatItself true.
void QarZebRelation::MarkIfUnfinished()
{
    if (!feature_ || !evaluation_.isDue) return;
    if (!evaluation_.isUnderWay || !evaluation_.hasAppended) return SetOutdated();
    feature_->SetProperty(HasAppended(), 1);
    QarSpecUpdate::TakeAsFailed(*feature_);
}

// Initialising the variable installs the hook when the library is loaded; the value itself isn't
// read.
[[maybe_unused]] static const bool handedOver = [] {
    QarDocumentServices::SetWritingHook([](const QarDocument& document) {
        for (const QarVar<QarContainer>& container : document.Containers())
            container->ForEach([](QarSpecObject& feature) {
                // The conversion gives null for a feature that isn't a relation, which skips it.
                if (const QarZebRelation_var relation = &feature) relation->MarkIfUnfinished();
            });
    });
    return true;
}();

// The inputs for which the relation has last run, if each run goes on from the one before. A property, too, for the
// same reasons.
static const QarUnicodeString& FollowedInputs()
{
    static const auto& property = *new QarUnicodeString("FollowedInputs");
    return property;
}

// And of outputs in other documents, which may have got another value there. Opens each list once, since they may hold
// each other, and none that the relation changes. A list inside itself doesn't count: copies haven't got it.
int QarZebRelation::DigestOfInputs() const
{
    // Starting with the lists that the relation changes makes the insertion below fail for them,
    // so their contents stay out of the digest. Otherwise the relation's own results would look
    // like new inputs.
    std::unordered_set<const QarBaseUnknown*> opened;
    for (const QarBaseUnknown_var& list : ChangedLists())
        if (const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(list)) opened.insert(object->Identity());
    std::size_t digest = 0;
    // The order counts: 2 and then 3 gives 31 * 2 + 3 = 65, while 3 and then 2 gives 95.
    const auto add = [&](std::size_t next) { digest = 31 * digest + next; };
    QarListValQarBaseUnknown_var read = *InParameters();
    for (const QarIZebParm_var output : *OutParameters())
        if (IsInOtherContainer(output)) read.Append(output);
    // The size is asked again in each pass, because the items of lists are appended to the end
    // while the loop runs. Nested lists are opened this way without recursion.
    for (int i = 1; i <= read.Size(); ++i) {
        const QarIZebParm_var parameter = read[i];
        if (const QarIList_var list = QarZebExprServices::ObjectIn(parameter)) {
            if (!opened.insert(list->Identity()).second) continue;
            const int before = read.Size();
            for (int place = 1; place <= list->GetSize(); ++place) {
                const QarBaseUnknown_var item = QarTake(list->GetItem(place)),
                                         inner = QarZebExprServices::ObjectIn(item);
                if (!inner || !opened.contains(inner->Identity())) read.Append(item);
            }
            // The number of items keeps differently divided lists apart. The lists (1, 2) and (3)
            // add the counts 2 and 1, the lists (1) and (2, 3) add 1 and 2, though the values that
            // follow are the same.
            add(read.Size() - before);
        } else if (const QarZebInst* value = parameter && parameter->IsSet() ? parameter->PlainValue() : nullptr) {
            // Numbers and other values are hashed by content, not by identity, so a digest can be
            // compared with one that was stored earlier. A parameter without a value adds nothing.
            add(value->IsNumber() ? std::hash<double>()(value->Number())
                                  : std::hash<std::u16string_view>()(value->AsString().Units()));
        }
    }
    return static_cast<int>(digest) | 1; // 0 is none
}

// Tells whether inputs may change without the relation hearing of it, which is the case with other
// documents. The inputs are searched only if some list follows documents at all.
bool QarZebRelation::MayMissChanges() const
{
    const auto holdsOthers = [](const QarIZebParm_var& input) {
        return QarDuvList::FollowsDocuments(QarZebExprServices::ObjectIn(input));
    };
    return parameters_.MayBeInOtherDocuments() ||
           (QarDuvList::DoAnyFollowDocuments() && std::ranges::any_of(*InParameters(), holdsOthers));
}

// It may have written to a closed document in vain.
bool QarZebRelation::IsAllInDigest() const
{
    // An object that the relation reads may change without any value in the digest changing, so
    // equal digests prove nothing for such a relation.
    return UsesOnlyValues() && std::ranges::none_of(*OutParameters(), IsAway);
}

// No step of its own, when something has changed in another document.
void QarZebRelation::NoteFollowedInputs(int digest)
{
    const QarFollowing following(QarFollowing::Relations);
    int former = 0;
    feature_->GetProperty(FollowedInputs(), former);
    // An equal digest isn't written again, which leaves the feature untouched.
    if (digest != former) feature_->SetProperty(FollowedInputs(), digest);
}

// Compares what is stored with the present inputs. A stored 0 means that nothing is known and
// gives false before the digest, which walks through all the lists, is computed.
bool QarZebRelation::HasRunForTheseInputs() const
{
    int followed = 0;
    if (feature_) feature_->GetProperty(FollowedInputs(), followed);
    return followed && followed == DigestOfInputs();
}

// False if a second run would append again, whether that is known from this run or from the stored
// failure. The user is warned just where the run was interrupted, even if the relation is switched
// off.
bool QarZebRelation::MayRunAgain() const
{
    const bool hasAppended = evaluation_.hasAppended || WouldRepeatItself();
    if (hasAppended && evaluation_.wasInterrupted)
        QarShowWarning(
            QarGetNlsString(QarDuvEvaluationError::QarDuvEvaluationErrors_CatalogName, "HasAppendedAlready", {Name()}),
            "", "");
    return IsActivated() && !hasAppended;
}

const QarZebRelation* QarZebRelation::OfRunningText()
{
    const QarZebRunningText* text = QarZebRunningText::Innermost();
    return text ? static_cast<QarZebRelation*>(text->Object().FindInterface(IID_QarZebRelation)) : nullptr;
}

QarZebRelation* QarZebRelation::AtWork()
{
    const QarBaseUnknown* object = QarZebRunningText::RunningByItself();
    return object ? static_cast<QarZebRelation*>(object->FindInterface(IID_QarZebRelation)) : nullptr;
}

// Marks the whole chain of callers, not just the innermost text. If relation A calls B and B
// appends to a list, running A again would append again, so both are marked.
void QarZebRelation::NoteListEdit()
{
    for (const QarZebRunningText* text = QarZebRunningText::Innermost(); text; text = text->Caller())
        if (auto* relation = static_cast<QarZebRelation*>(text->Object().FindInterface(IID_QarZebRelation)))
            relation->evaluation_.hasAppended = true;
}

// Adds to what was noted before: a refusal stays noted until a run is closed, even if the error
// list is empty by then.
void QarZebRelation::NoteRefusals()
{
    evaluation_.wasRefused |= QarDuvErrorManager::Instance()->ErrorCount(QarJUXDuvValueError::ClassName()) != 0;
}

// Gives one value to several outputs as if the relation's text had done it. While running exists,
// RespondingToChangeNotif can recognise the changes as the relation's own. The refusals are
// counted before the error scope ends.
void QarZebRelation::Give(QarListValQarBaseUnknown_var outputs, const QarIZebInst_var& value)
{
    const QarZebEvalContextImpl context(this, QarZebEvalContext::SourceExpression);
    const QarErrorScope errors(QarErrorScope::HandOn, &context);
    const QarZebRunningText running(*this, QarZebRunningText::Event);
    for (const QarIZebParm_var output : outputs)
        if (output) output->Valuate(value);
    NoteRefusals();
}

QarZeb::Boolean QarZebRelation::IsUpdated()
{
    return feature_ && !evaluation_.isDue && !evaluation_.isWaiting && !QarSpecUpdate::IsOutdated(*feature_);
}

// The stored digest goes first. If it stayed, HasRunForTheseInputs might find it equal to the
// present inputs and the outdated relation wouldn't get its run.
void QarZebRelation::SetOutdated()
{
    if (!feature_) return;
    if (MayMissChanges()) NoteFollowedInputs(0);
    QarSpecUpdate::Mark(*feature_);
}

void QarZebRelation::AddListener(QarRelationEndEvalListener* listener)
{
    if (listener) listeners_.push_back(QarTake(listener));
}

// A listener may add others, which are called as well, or evaluate the relation again.
void QarZebRelation::CallListeners()
{
    while (!listeners_.empty()) {
        // Taken out of the list before the call, so that an evaluation started by this listener
        // doesn't call it a second time. The local variable keeps it alive meanwhile.
        const QarVar<QarRelationEndEvalListener> next = std::move(listeners_.front());
        listeners_.erase(listeners_.begin());
        QarCallListener([&] { next->EndOfEvaluation(this); });
    }
}

// A changed input

int QarZebRelation::InternalSetNotUpdated(const QarIZebParm_var& parameter, int keepFeature)
{
    // Returns 1 if the relation was evaluated here, and 0 if it was only marked or is switched
    // off.
    if (!MustFollow(parameter, keepFeature)) return 0;
    EvaluateAtOnce(keepFeature);
    return 1;
}

// With keepFeature set, MustFollow sets isDue even where it returns false. The evaluation below
// therefore starts as a due one, and EndUpdate can tell afterwards whether it came to its end.
void QarZebRelation::EvaluateInUpdate()
{
    if (InternalSetNotUpdated(NULL_var, 1)) return;
    const UnderWay underWay(*this);
    Evaluate();
}

// Runs the relation as if it were switched on and due, but with a separate set of flags, no
// listeners and no noted changes, so that the trial doesn't disturb the state of the real
// evaluations. A request to stop is passed on to the caller; other errors end here.
void QarZebRelation::RunInTrial()
{
    if (!feature_ || !MayBeTried()) return;
    const QarZebSetting isOn(activity_.isOn, true), isFollowed(activity_.isFollowed, true);
    const QarZebSetting evaluation(evaluation_, {.isDue = true});
    const QarZebSetting listeners(listeners_, {});
    const QarZebSetting modified(modified_, {});
    QarZebFoundObjects::Update(*feature_);
    const UnderWay underWay(*this);
    try {
        Evaluate();
    } catch (const QarZebStopEvaluationError::ThrowSmartPtr&) {
        throw;
    } catch (...) { // as after any failure, its results have no value
    }
}

// The order matters: IsUpdated is false while isDue is set, which shows that no evaluation has
// finished, and clearing it first would hide that.
bool QarZebRelation::EndUpdate()
{
    const bool hasFollowed = IsUpdated();
    evaluation_.isDue = false;
    return hasFollowed;
}

// Queues the relation if it would evaluate at once; in the other cases MustFollow has already left
// its marks. The callers that read the parameter are queued independently of that, even if this
// relation is switched off.
void QarZebRelation::FollowLater(const QarIZebParm_var& parameter)
{
    if (MustFollow(parameter, 0)) QarZebWaitingRelations::AddForInput(*this);
    if (IsCalled() && DoCallersRead(parameter)) QarZebObjectReaders::AddCallers(*feature_, parameter);
}

// The digest is compared last, since it is the costly test. A relation that already waits needs no
// second entry.
void QarZebRelation::FollowMissedChange()
{
    if (WaitsForUpdate() && !evaluation_.isWaiting && !HasRunForTheseInputs()) FollowLater(NULL_var);
}

// Notes a change and decides who deals with it. True means that the caller has to evaluate or
// queue the relation. False means that it is due in the build of its feature, marked as outdated
// together with its outputs, or switched off. A null parameter stands for a change of unknown
// origin and sets hasNews.
bool QarZebRelation::MustFollow(const QarIZebParm_var& parameter, int keepFeature)
{
    // A new change outdates both an earlier failure and the guess that a list has returned to its
    // former contents. RespondingToChangeNotif therefore sets mayHaveFollowed after this call.
    evaluation_.hasFailed = evaluation_.mayHaveFollowed = false;
    // Has to come before the parameter is noted, because HaveAnotherTurn may empty modified_ and
    // would lose this change.
    if (evaluation_.isUnderWay && !keepFeature) [[unlikely]]
        NoteChangeMeanwhile();
    if (parameter)
        NoteModified(parameter);
    else
        evaluation_.hasNews = true;
    if (IsActivated() && EvaluatesAtOnce()) return true;
    if (keepFeature) {
        evaluation_.isDue = true; // whoever builds the feature takes it as updated, also after a failure
        return false;
    }
    if (!IsActivated()) return false; // it evaluates when it is switched on
    SetOutdated();
    MarkOutputs();
    return false;
}

// Not what other relations change, which have their turn only because this one reads what they lead to.
void QarZebRelation::NoteChangeMeanwhile()
{
    if (!AtWork()) HaveAnotherTurn();
}

void QarZebRelation::HaveAnotherTurn()
{
    // The first change during a run drops the news that this run already deals with. Later ones
    // find the flag set and drop nothing, so modified_ collects what the next run needs.
    if (!std::exchange(evaluation_.isOutdatedAgain, true)) ForgetNews();
}

void QarZebRelation::ForgetNews()
{
    evaluation_.hasNews = false;
    modified_.RemoveAll();
}

// Keeps modified_ short while an input changes many times. A repetition of the last entry is
// dropped at once. Others are removed when the former size exceeds both 8 and twice the number of
// inputs: with 3 inputs that is at the 10th entry, with 10 inputs at the 22nd.
void QarZebRelation::NoteModified(const QarIZebParm_var& parameter)
{
    constexpr int few = 8;

    const int size = modified_.Size();
    if (size && modified_[size] == parameter) return;
    modified_.Append(parameter);
    if (size > few && size > 2 * InParameters()->Size()) modified_.RemoveDuplicates(); // before they are many
}

// None for a rule that reads an object, such as a sheet: that may have changed and left this to the next update.
QarListValQarBaseUnknown_var QarZebRelation::FindEmptiedLists() const
{
    // Gives the changed lists if everything that has changed is a list that the relation merely
    // fills. An empty result means that no list may be left out, and LeavesAlone reads it that
    // way. One other changed input is enough for that.
    const auto isFilled = [this](const QarIZebParm_var& parameter) { return OnlyFillsInput(parameter); };
    const bool mayHaveNews = evaluation_.hasNews || HasFeaturesInside() || !std::ranges::all_of(modified_, isFilled);
    return mayHaveNews ? QarListValQarBaseUnknown_var() : modified_;
}

// True for a list that the running relation only fills and that isn't among the emptied ones. If
// lists L and M are filled and only L was emptied, M is left alone, since it still has its items
// and would get them twice.
bool QarZebRelation::LeavesAlone(const QarBaseUnknown_var& list)
{
    const QarZebRelation* relation = OfRunningText();
    if (!relation || !relation->evaluation_.emptied.Size()) return false;
    const auto isIt = [&](const QarIZebParm_var& emptied) { return QarZebExprServices::ObjectIn(emptied) == list; };
    const QarSpecObject* stored = QarSpecObject::Of(list);
    return stored && relation->OnlyFills(*stored) && std::ranges::none_of(relation->evaluation_.emptied, isIt);
}

// Decides between a run now and the next update. Relations with known features are left to the
// update, except during an instantiation whose state is neither 0 nor 1, and then only if the
// feature isn't under a UdF. State 1 rules out a run at once for any relation.
bool QarZebRelation::EvaluatesAtOnce() const
{
    const int instantiation = QarJuxServices::IsTemplateInstantiating();
    if (!GetSettings().isSynchronous || activity_.standsBack) return false;
    if (!QarZebParmServices::IsRelEvaluationEnabled() || instantiation == 1) return false;
    if (QarZebNoPropag && !feature_->IsSubTypeOf("RelationSymetric")) return false;
    return !parameters_.HaveKnownFeatures() || (instantiation != 0 && !QarZebServices::IsSpecUnderUdF(feature_));
}

void QarZebRelation::EvaluateAtOnce(int keepFeature)
{
    // Evaluate clears isDue outside a forced parse, and EndInFailure and EndUndone clear it too.
    // If it is still set here, the run has reached none of these ends and counts as failed. With
    // keepFeature it stays set, and EndUpdate then returns false.
    const auto leaveToUpdate = [&] {
        if (!evaluation_.isDue || keepFeature) return;
        evaluation_.isDue = evaluation_.isReader = false;
        if (feature_) QarSpecUpdate::TakeAsFailed(*feature_);
    };
    const QarFollowing following(QarFollowing::Relations);
    evaluation_.isDue = true;
    // While documents are opened, those that it needs may still come: then it has another turn, and doesn't count as
    // failed until then. The user hears once of those that don't come.
    if (QarRestoration::IsUnderWay() && !CanUseParameters() &&
        (QarSpecUpdate::HasFailed(*feature_) || !parameters_.AreAnyLost())) {
        // Clearing isDue makes leaveToUpdate return at once, so a feature that isn't outdated
        // keeps its mark.
        if (!QarSpecUpdate::IsOutdated(*feature_)) evaluation_.isDue = evaluation_.isReader = false;
        return leaveToUpdate();
    }
    try {
        // Stands inside the try block, so that whatever is thrown from here on passes
        // leaveToUpdate before it goes on to the caller.
        QarUserStop::Obey(feature_);
        ForgetWhatItGave();
        if (!keepFeature) UpdateFeature();
        const UnderWay underWay(*this);
        Evaluate();
    } catch (...) {
        leaveToUpdate();
        throw;
    }
    leaveToUpdate(); // if it has failed
    // Errors without a relation get this one. Those that already name another, such as one
    // evaluated further inside, keep it.
    for (QarJUXError* recorded : QarDuvErrorManager::Instance()->ErrorList(QarDuvEvaluationError::ClassName())) {
        auto* error = QarCast<QarDuvEvaluationError>(recorded);
        if (error && !error->GetRelation()) error->SetRelation(this);
    }
    if (!keepFeature && IsSynchronous()) ShowEvaluated();
}

// So that the next update needn't build the feature.
void QarZebRelation::UpdateFeature()
{
    // Nothing is built while an input is still outdated: the feature would have to be built again
    // after it.
    if (QarSpecUpdate::IsReady(*feature_) || !AreInputsUptodate()) return;
    const QarZebSetting updating(isUpdatingItself_, true);
    QarSpecUpdate::UpdateItself(*feature_);
    if (!parameters_.HaveKnownFeatures()) return;
    for (const QarISpecObject_var output : *OutParameters()) // also those that it will leave as they are
        if (output && !output->IsUpToDate()) output->SetUpToDate(1);
}

// A stored input has to be ready, unless it is a list that the relation fills without reading. For
// others the object behind the parameter is asked, and one that can't be asked counts as up to
// date.
bool QarZebRelation::AreInputsUptodate() const
{
    return std::ranges::all_of(std::as_const(*InParameters()), [this](const QarBaseUnknown_var& input) {
        if (const QarSpecObject* stored = QarSpecObject::Of(input))
            return QarSpecUpdate::IsReady(*stored) || OnlyFillsInput(input);
        QarBaseUnknown_var behind;
        QarISpecUpdate_var update = input;
        if (!update && !UnderlyingSpec(input, behind)) update = behind;
        return !update || update->IsUpToDate();
    });
}

// By index, since those who are told to show an output may change the list.
void QarZebRelation::MarkOutputs()
{
    const QarListValQarBaseUnknown_var& outputs = *OutParameters();
    for (int i = 1; i <= outputs.Size(); ++i) {
        // Holds the output while others are told of it, even if they take it out of the list.
        const QarBaseUnknown_var output = outputs[i];
        if (const QarISpecObject_var feature = output)
            feature->SetUpToDate(0);
        else if (const QarIOsmUpdate_var object = QarZebExprServices::ObjectIn(output))
            object->SetNotUpToDate();
        QarRedraw(output);
    }
    QarRedraw(feature_);
}

void QarZebRelation::HaveTurn()
{
    // Leaves before isWaiting is cleared, so the turn isn't lost.
    if (evaluation_.isUnderWay) return; // and waits on
    evaluation_.isWaiting = false;
    if (!feature_ || activity_.standsBack) return;
    // The activity was changed while it couldn't be followed. The others are switched first, then
    // the current value is read and followed, which takes the place of an ordinary turn.
    if (activity_.isPostponed) {
        if (const std::optional<QarZebObstacle> obstacle = QarZebObstacle::Find(*this)) obstacle->SwitchOthers();
        activity_.isOn = IsTrue(ExistingActivity());
        return FollowActivity();
    }
    FollowSource();
    if (!IsActivated()) return;
    if (HasNothingLeftToFollow()) return ForgetNews();
    // If a list has only returned to the contents of the last run, the digests agree and the
    // relation counts as followed without running. The flag is cleared in either case, so it
    // serves one turn.
    if (std::exchange(evaluation_.mayHaveFollowed, false) && HasRunForTheseInputs()) {
        ForgetNews();
        return QarSpecUpdate::TakeAsFollowed(*feature_);
    }
    // A relation that isn't due and has to wait for the update merely shows that its outputs are
    // outdated.
    if (!evaluation_.isDue && !EvaluatesAtOnce()) return MarkOutputs();
    EvaluateAtOnce(0);
}

void QarZebRelation::ShowEvaluated()
{
    const QarEvaluating toTheEnd;
    SendChangeVisuNotification();
    ChangeVisuForOut();
    // feature_ is tested after the notifications, since who hears of them may delete it.
    if (feature_) QarRedraw(feature_->Father());
}

// Whether it is up to date

bool QarZebRelation::WaitsForUpdate() const
{
    // A failed relation doesn't wait for the update, even if its feature is still outdated.
    const bool isOutdated = feature_ && QarSpecUpdate::IsOutdated(*feature_) && !QarSpecUpdate::HasFailed(*feature_);
    return isOutdated && IsActivated() && DrivesOutputs() && !IsBroken();
}

// Follows the inputs back through the relations that drive them. If C reads what B computes and B
// reads what A computes, and A waits for an update, the answer for C is 0, provided that the
// features of C and B aren't up to date either. An up-to-date feature ends the search on its
// branch.
int QarZebRelation::RelationIsUpToDate() const
{
    std::unordered_set<const QarZebRelation*> known{this};
    std::vector<const QarZebRelation*> waiting{this};
    while (!waiting.empty()) {
        const QarZebRelation& relation = *waiting.back();
        waiting.pop_back();
        if (!relation.feature_ || relation.feature_->IsUpToDate()) continue;
        if (relation.WaitsForUpdate()) return 0;
        bool areOwnInputsUpToDate = true;
        for (const QarIZebParm_var input : *relation.InParameters()) {
            if (const QarZebRelation_var driver = input->Relation()) {
                // Relations may drive each other in a circle; each is examined once, which ends
                // the loop.
                if (known.insert(driver).second) waiting.push_back(driver);
                continue;
            }
            QarBaseUnknown_var behind;
            UnderlyingSpec(input, behind);
            const QarISpecObject_var feature = behind;
            const QarIOsmUpdate_var object = behind;
            if ((feature && !feature->IsUpToDate()) || (object && !object->IsUpToDate())) areOwnInputsUpToDate = false;
        }
        // Outdated inputs without a driver count only for a relation with known features.
        if (relation.parameters_.HaveKnownFeatures() && !areOwnInputsUpToDate) return 0;
    }
    return 1;
}

const QarZebRelation::Settings& QarZebRelation::ReadSettings() const
{
    // The version of the attributes is kept with the values, which makes it possible to see
    // whether they have changed since they were read.
    settings_ = {feature_->VersionOfAttributes(), feature_->GetBoolean(QARZEB_SPECKEY_relsynchrone) != 0,
                 feature_->GetListSize(QARZEB_SPECKEY_intermede) != 0};
    return settings_;
}

// Asking can change the state: while synchronous relations are switched off and no evaluation is
// forced, it marks the relation as outdated and answers no, whatever the attribute says.
QarZeb::Boolean QarZebRelation::IsSynchronous()
{
    if (!QarJuxServices::IsRelSynchronicityEnabled() && !QarZebParmServices::IsEvaluationForced()) {
        SetOutdated();
        return QarZeb::False;
    }
    return GetSettings().isSynchronous;
}

void QarZebRelation::SetSynchronous(const QarZeb::Boolean& synchronous)
{
    if (!feature_ || IsSynchronous() == synchronous) return;
    feature_->SetBoolean(QARZEB_SPECKEY_relsynchrone, synchronous);
    // A relation that becomes synchronous catches up on what it had left to the update, unless it
    // has features inside.
    if (synchronous && !IsUpdated() && IsActivated() && !HasFeaturesInside()) HaveTurnNext();
}

// After an activation, and after loading

namespace
{
// Lets a parameter take any value meanwhile.
class Unlimited
{
  public:
    explicit Unlimited(const QarIParmManipulator_var& limits) : limits_(limits)
    {
        // The former range is read before it is removed. The destructor puts it back, also when
        // the evaluation throws.
        limits_->GetRange(low_, hasLow_, high_, hasHigh_);
        limits_->SetRange(0, 0, 0, 0);
    }
    Unlimited(const Unlimited&) = delete;
    ~Unlimited() { limits_->SetRange(low_, hasLow_, high_, hasHigh_); }

  private:
    QarIParmManipulator_var limits_;
    double low_ = 0, high_ = 0;
    int hasLow_ = 0, hasHigh_ = 0;
};
} // namespace

// Waits for a turn without starting it. A relation that isn't synchronous isn't queued here, and
// just its outputs are marked.
void QarZebRelation::EvaluateNext()
{
    if (!IsActivated()) return;
    QarZebFoundObjects::DoubtEcho(*feature_);
    if (!IsSynchronous()) return MarkOutputs();
    evaluation_.isDue = true;
    QarZebWaitingRelations::Add(*this);
}

// Queues the relation even if it is switched off, since HaveTurn also follows a postponed
// activity. The marks have to be set before QarOneChange::Follow is called.
void QarZebRelation::HaveTurnNext()
{
    if (IsActivated()) {
        if (IsSynchronous())
            evaluation_.isDue = true;
        else
            SetOutdated();
    }
    QarZebWaitingRelations::Add(*this);
    QarOneChange::Follow();
}

// Evaluates regardless of the range of the first output, which is put back at the end. Other
// outputs keep their limits.
void QarZebRelation::ForceEvaluate()
{
    if (!IsActivated()) return;
    if (!IsSynchronous()) return MarkOutputs();
    std::optional<Unlimited> unlimited;
    if (OutParameters()->Size())
        if (const QarIZebParm_var output = (*OutParameters())[1]; output && output->Manipulator())
            unlimited.emplace(output->Manipulator());
    const QarOneChange others; // until this one can be told again, if a script has changed its inputs
    EvaluateAtOnce(0);
}

// The part's own update

int QarZebRelation::CanBeIntegratedToUpdate()
{
    // A synchronous relation without features inside needs no place in the part's update, as it
    // follows its inputs by itself.
    if (!HasFeaturesInside() && IsSynchronous()) return 0;
    for (const QarIZebParm_var parameter : *Parameters())
        if (const QarBaseUnknown_var object = QarZebExprServices::ObjectIn(parameter))
            if (object->FindInterface(IID("QarIPrtPart"))) return 0;
    return 1;
}

HRESULT QarZebRelation::IntegrateToUpdateProcess(int on)
{
    if (!feature_ || !CanBeIntegratedToUpdate()) return E_FAIL;
    const HRESULT status = on ? QarZebRelationsToUpdate::Add(feature_) : QarZebRelationsToUpdate::Remove(feature_);
    // Other success codes are turned into S_OK, so callers may compare with it.
    return FAILED(status) ? status : S_OK;
}

int QarZebRelation::IsIntegratedToUpdateProcess() { return QarZebRelationsToUpdate::Has(feature_); }

// Errors

void QarZebRelation::CatchEvaluationError(int on)
{
    if (!feature_) return;
    if (!feature_->HasAttribute(QARZEB_SPECKEY_ErrorCatched)) {
        // Without the attribute errors count as caught, so switching this on needs no entry. The
        // attribute is added when it is first switched off and is written from then on.
        if (on) return;
        feature_->AddAttribute(QARZEB_SPECATTR_ErrorCatched, TCInteger);
    }
    feature_->SetInteger(QARZEB_SPECKEY_ErrorCatched, on);
}

int QarZebRelation::IsEvaluationErrorCatched()
{
    const bool isSaid = feature_ && feature_->HasAttribute(QARZEB_SPECKEY_ErrorCatched);
    return isSaid ? feature_->GetInteger(QARZEB_SPECKEY_ErrorCatched) : 1;
}
