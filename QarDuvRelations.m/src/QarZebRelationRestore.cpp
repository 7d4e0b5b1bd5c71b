#include "QarZebRelation.h"

#include "QarAssertion.h"
#include "QarCallbackManager.h"
#include "QarEnvironment.h"
#include "QarIList.h"
#include "QarIParmEvents.h"
#include "QarIRedrawEvent.h"
#include "QarISpecProxy.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationExp.h"
#include "QarJuxServices.h"
#include "QarOneChange.h"
#include "QarSession.h"
#include "QarSpecUpdate.h"
#include "QarZebFoundObjects.h"
#include "QarZebObjectReaders.h"
#include "QarZebParmFunctions.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebRelationOrder.h"
#include "QarZebReportFailure.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>

// Taking up its parameters after loading, after an undo, and when documents open and close; and letting go of them.

void QarZebRelation::LightRestore()
{
    if (!feature_) return;
    EmptyLists();
    SetSubscribed(true);
    if (const QarIZebParm_var activity = ExistingActivity()) Follow(activity);
    GereCBSurParameters(QarZeb::True);
    if (activity_.isFollowed && !activity_.isOn) QarZebRelationOrder::Sleep(*this);
    if (const bool isComplete = IsComplete(); !isComplete || !SameContainer()) WatchDocuments(!isComplete);
    if (parameters_.MayBeInOtherDocuments()) DropIdleStandIns();
    auto* prelfact =
        QarCast<QarZebRelationFeatureFactory>(QarIZebParmFactory_var(feature_->GetFeatContainer())->GetImpl());
    QAR_ASSERT(prelfact);
    prelfact->GererlUndo();
}

namespace
{
// A formula that takes its output from another one of this kind when it is restored.
bool IsSupportFormula(const QarIZebRelation_var& relation)
{
    if (!relation) return false;
    const QarUnicodeString name = relation->Name();
    const auto has = [&](std::u16string_view part) { return name.Units().find(part) != std::u16string_view::npos; };
    return has(u"AdaptiveSupportFormula") || has(u"RetainerSupportFormula");
}
} // namespace

void QarZebRelation::Restore()
{
    if (!feature_ || QarJuxServices::IsTemplateCreating()) return;
    RestoreRelativeParameters();
    feature_->SetQuality(QARZEB_SPECKEY_relparamin, QarSpecUpdate::Input);
    feature_->SetQuality(QARZEB_SPECKEY_relparamout, QarSpecUpdate::Output);
    ActivityFacet();
    LightRestore();
    if (PutMissingStandIns()) TellOfDeletion();
    if (IsActivated()) RestoreActive();
    FollowDeletedInputs();
    if (IsCalled() && MayHaveMissedChange() && CanUseParameters()) QarZebObjectReaders::AddCallers(*feature_, NULL_var);
    const QarIZebRelationExp_var expression = feature_;
    if (QarJuxServices::IsTemplateInstantiating() == 1 && expression && expression->IsIntegratedToUpdate())
        QarJuxServices::AddInLinkToRelationForUpdate(this);
}

// Whether another document may have changed while this one, or that one, was closed.
bool QarZebRelation::MayHaveMissedChange()
{
    return parameters_.MayBeInOtherDocuments() && !SameContainer() && !QarJuxServices::IsTemporarilyBroken(feature_) &&
           QarJuxServices::IsTemplateInstantiating() != 1;
}

// The same for an object that it reads. Those who would do more than to compute don't run for that.
bool QarZebRelation::MayHaveMissedObject()
{
    return parameters_.HaveKnownFeatures() && MayHaveMissedChange() && CanUseParameters() && IsRepeatable();
}

// It may have to let its outputs go to others, and to evaluate.
void QarZebRelation::RestoreActive()
{
    if (OutParameters()->Size()) {
        const QarIZebParm_var output = (*OutParameters())[1];
        const QarIZebRelation_var other = QarIsUnloaded(output) ? QarIParmValuator_var() : output->Relation();
        if (other && other != this && IsSupportFormula(other) && IsSupportFormula(this)) other->Desactivate();
    }
    const int instantiation = QarJuxServices::IsTemplateInstantiating();
    if (!SetOutParameters(QarZeb::True, QarZeb::False)) return GiveWay();
    if (feature_->FindInterface(IID_QarIDesignTable) && IsBroken())
        QarZebRelationOrder::Enter(*this);
    else
        TakeOutputs();
    RestoreNews();
    const bool hasMissedObject = QarZebFoundObjects::HasAny(*feature_) && WaitsForUpdate();
    if (hasMissedObject || MayHaveMissedObject()) return HaveTurnOnceRestored();
    const bool isMade = (instantiation == 0 || instantiation == 2) && !parameters_.HaveKnownFeatures();
    if (!isMade && (!MayHaveMissedChange() || MayFindOtherObjects())) return;
    if (IsSupportFormula(this)) return ForceEvaluate();
    if (isMade)
        QarZebWaitingRelations::Add(*this);
    else
        QarZebWaitingRelations::AddUnlessFollowed(*this);
    QarOneChange::Follow();
}

static std::vector<QarVar<QarZebRelation>>& ThoseWhoWait()
{
    static auto& waiting = *new std::vector<QarVar<QarZebRelation>>;
    return waiting;
}

void QarZebRelation::HaveTurnOnceRestored()
{
    if (!QarRestoration::IsUnderWay()) return HaveTurnNext();
    ThoseWhoWait().emplace_back(this);
}

void QarZebRelation::RunOnceRestored()
{
    const QarOneChange untilAllHaveBegun; // one table may choose a new row of another one
    for (const QarVar<QarZebRelation>& relation : std::exchange(ThoseWhoWait(), {})) {
        if (!relation->feature_) continue;
        QarSpecObject& feature = *relation->feature_;
        if (QarZebFoundObjects::HasAny(feature) && QarZebFoundObjects::DoubtEcho(feature)) continue; // until an update
        try {
            relation->EndRestoration();
        } catch (...) {
            QarZebReportFailure(relation);
        }
    }
}

// Also for a parameter that stands for a feature, such as a law.
static QarIContainer_var ContainerOf(const QarIZebParm_var& parameter)
{
    QarBaseUnknown_var object;
    QarZebRelation::UnderlyingSpec(parameter, object);
    return QarZeb_GetFeatContainer(object);
}

bool QarZebRelation::IsInOtherContainer(const QarIZebParm_var& parameter) const
{
    return ContainerOf(parameter) != feature_->GetFeatContainer();
}

bool QarZebRelation::SameContainer() const
{
    const auto isElsewhere = [this](const QarIZebParm_var& parameter) { return IsInOtherContainer(parameter); };
    return std::ranges::none_of(*InParameters(), isElsewhere) && std::ranges::none_of(*OutParameters(), isElsewhere);
}

// Letting go

void QarZebRelation::UndoCreate(unsigned char keepOutputs)
{
    if (!feature_) return;
    QarListValQarBaseUnknown_var formerOutputs;
    if (IsSubscribed()) {
        EmptyLists(); // which may hold a parameter that is gone
        if (!keepOutputs) SetOutParameters(QarZeb::False, QarZeb::True);
        formerOutputs = *OutParameters();
        GereCBSurParameters(QarZeb::False);
        EmptyLists();
    }
    LeaveActivity();
    RemoveSubscriberCallbacks(this, feature_->GetFeatContainer());
    SetSubscribed(false);
    evaluation_.isWaiting = evaluation_.isReader = activity_.isPostponed = false;
    QarZebRelationOrder::Leave(*this);
    for (const QarIParmEvents_var output : formerOutputs) // last, since who hears of it may delete the relation
        if (output) output->SendChangeVisuNotification();
}

// Called before an undo, which may give the relation other parameters or take it away: it lets go of those that it has.
void QarZebRelation::SuppressEvents()
{
    KeepStandIns();
    UndoCreate(0);
    LeavePublications();
    QarRedraw(feature_);
}

int QarZebRelation::CountDeletedInputs() const
{
    if (!feature_ || !parameters_.MayBeInOtherDocuments()) return 0;
    const auto isDeleted = [](const QarISpecProxy_var& proxy) { return proxy && proxy->IsTargetDeleted(); };
    return static_cast<int>(std::ranges::count_if(*InParameters(), isDeleted));
}

// It puts parameters that have come back into the lists that it fills, in the place of their last values.
void QarZebRelation::FollowDeletedInputs()
{
    const int former = std::exchange(deletedInputs_, CountDeletedInputs());
    if (deletedInputs_ >= former) return;
    for (const QarIZebParm_var output : *OutParameters())
        if (QarIList_var(output)) return FollowLater(output);
    for (const QarVar<QarSpecObject>& list : StoredChangedLists())
        if (Empties(*list)) FillAgain(list);
}

// One that has failed may still owe its lists something.
void QarZebRelation::RestoreNews()
{
    ForgetNews();
    evaluation_.hasNews = QarSpecUpdate::HasFailed(*feature_);
}

// Another document may hold a relation that drives an output by now.
void QarZebRelation::RestoreEvents()
{
    RestoreNews();
    LightRestore();
    PutMissingStandIns();
    keptStandIns_.clear();
    TakeOutputs();
    // What others publish may have changed meanwhile, and the value of a copy may not fit.
    if ((HasTechnoInside() || parameters_.HaveStandIns()) && !HasRunForTheseInputs()) HaveTurnNext();
    FollowDeletedInputs();
    if (MayMissChanges()) FollowMissedChange(); // of a list that has taken back its items before
    QarRedraw(feature_);
}

void QarZebRelation::LetGo(int closing)
{
    if (!feature_) return;
    if (!closing) QarZebRecordChange(feature_, QarZebChangeKind::Deletion, "Suppression relation");
    if (closing || !QarZebRelationFeatureFactory::nbinit_) {
        const bool goWithIt = closing && !parameters_.MayBeInOtherDocuments();
        if (!goWithIt) {
            SetOutParameters(QarZeb::False, QarZeb::True);
            GereCBSurParameters(QarZeb::False);
        }
        SetSubscribed(false);
        EmptyLists();
        QarZebRelationOrder::Leave(*this);
    } else {
        Tell(GetDeleteNotification());
        UndoCreate(0);
        if (!feature_) return; // it has let go when somebody took it away
    }
    if (!closing) {
        const QarISpecObject_var startUp = feature_->GetStartUp(), reference = feature_->GetReference();
        if (!startUp || !reference || startUp == reference) ReleaseProxies("Remove");
    }
    if (parameters_.MayBeInOtherDocuments()) RemoveSubscriberCallbacks(this, QarSession::GetPtrSession());
    parameters_.SetInOtherDocuments(false);
    LeavePublications();
    const QarIRedrawEvent_var display = closing ? nullptr : feature_;
    QarZebDescendants::LetGo(closing);
    if (display) display->RedrawRemoval();
}

// Documents. A relation with parameters of another document waits until that is open; then until it closes.

void QarZebRelation::WatchDocuments(bool opening)
{
    QarSession* session = QarSession::GetPtrSession();
    RemoveSubscriberCallbacks(this, session);
    if (opening)
        AddCallback(this, session, session->GetContainerOpenNotification(), &QarZebRelation::OnContainerOpenForRestore);
    else
        AddCallback(this, session, session->GetDocumentRemoveNotification(),
                    &QarZebRelation::OnDocumentRemoveForRestore);
    parameters_.SetInOtherDocuments(true);
}

void QarZebRelation::WatchDocumentOf(const QarIZebParm_var& parameter)
{
    if (!parameters_.MayBeInOtherDocuments() && IsInOtherContainer(parameter)) WatchDocuments(false);
}

// Whether all parameters are there, also those for which proxies stand.
bool QarZebRelation::IsComplete()
{
    static const bool ignoresProxies = QarGetEnv("ZEB_DISABLE_RI226812") != nullptr;
    if (!parameters_.AreComplete() || parameters_.HaveStandIns()) return false;
    return ignoresProxies || (std::ranges::none_of(*InParametersAndPubs(), IsAway) &&
                              std::ranges::none_of(*OutParametersAndPubs(), IsAway));
}

bool QarZebRelation::IsAway(const QarIZebParm_var& parameter)
{
    QarBaseUnknown_var behind;
    UnderlyingSpec(parameter, behind);
    return QarIsUnloaded(parameter) || QarIsUnloaded(behind);
}

void QarZebRelation::OnContainerOpenForRestore(const char*, void*, QarNotification*, void*, int)
{
    if (!feature_ || isRestoringItself_) return;
    const QarZebSetting restoring(isRestoringItself_, true); // which may open further documents
    EmptyLists();
    if (!IsComplete()) {
        // It hears of the parameters that are there, and drives the outputs among them before something else does.
        GereCBSurParameters(QarZeb::True);
        DropIdleStandIns();
        TakeOutputs();
        if (IsActivated()) QarZebWaitingRelations::AddUnlessFollowed(*this);
        return;
    }
    WatchDocuments(false);
    Restore();
    QarRedraw(feature_);
}

void QarZebRelation::OnDocumentRemoveForRestore(const char*, void*, QarNotification*, void*, int)
{
    if (!feature_) return;
    EmptyLists();
    if (!IsComplete()) WatchDocuments(true);
}

void QarZebRelation::Reconnect()
{
    if (!feature_) return;
    LightRestore();
    TakeOutputs();
    SetNotUpdated(NULL_var);
    QarZebRecordChange(feature_, QarZebChangeKind::Change, "Rebranchement de publication dans une relation");
}
