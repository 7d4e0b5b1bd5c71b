#include "QarZebRelation.h"

#include "QarCallbackManager.h"
#include "QarDocument.h"
#include "QarDuvList.h"
#include "QarErrorScope.h"
#include "QarIAlias.h"
#include "QarIInstance.h"
#include "QarIList.h"
#include "QarIParmEvents.h"
#include "QarIProxyParmEvents.h"
#include "QarIRedrawEvent.h"
#include "QarISpecEvents.h"
#include "QarIZebType.h"
#include "QarJUXDuvInParamWarning.h"
#include "QarJuxServices.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarParmNotification.h"
#include "QarSpecNotification.h"
#include "QarSpecObjServices.h"
#include "QarSpecUpdate.h"
#include "QarZebContext.h"
#include "QarZebContextParmWrapper.h"
#include "QarZebExprServices.h"
#include "QarZebParmFunctions.h"
#include "QarZebPlaceholder.h"
#include "QarZebProxy.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebRelationKind.h"
#include "QarZebRunningText.h"
#include "QarZebSwitches.h"
#include "QarZebWaitingRelations.h"

// What the relation hears of its parameters, and what it tells others.

namespace
{
constexpr const char* tag = "QarIZebRelation"; // of all subscriptions

bool IsStarted() { return QarZebRelationFeatureFactory::nbinit_ != 0; }

bool IsWrapper(const QarIZebParm_var& parameter)
{
    return parameter && QarCast<QarZebContextParmWrapper>(parameter->GetImpl());
}
} // namespace

// Sends nothing if nobody has listened to the relation or the events are switched off, which saves
// building the notification.
void QarZebRelation::Tell(const char* event) const
{
    if (!WasListenedTo() || !QarZebValueServices::AreJUXUIEventsEnabled()) return;
    QarParmNotification notification(feature_);
    QarEventTable::Dispatch(feature_, event, &notification);
}

// Display

void QarZebRelation::SendChangeVisuNotification()
{
    if (!feature_ || areDisplayEventsOff_ || !QarZebValueServices::AreJUXUIEventsEnabled()) return;
    const QarVar<QarSpecObject> shown = feature_; // who hears of it may delete it
    Tell(GetChangeVisuNotification());
    // From here on the local variable is used, since feature_ may be gone after the first event.
    if (WasListenedTo()) {
        QarModifNotification modification(shown);
        QarEventTable::Dispatch(shown, shown->GetModifyNotification(), &modification);
    }
    QarRedraw(shown);
}

// By index, since those who hear of it may change the list.
void QarZebRelation::ChangeVisuForOut() const
{
    const QarListValQarBaseUnknown_var& outputs = *OutParameters();
    for (int i = 1; i <= outputs.Size(); ++i)
        if (const QarIParmEvents_var output = outputs[i]) output->SendChangeVisuNotification();
}

// Subscriptions to parameters

void QarZebRelation::ListenToParameters(bool on, const QarBaseUnknown_var& only)
{
    // An entry that is both input and output is visited once for each mode. With a given object,
    // only the entries that lead to it are handled; null stands for all of them.
    for (const QarIZebArg::Mode mode : {QarIZebArg::In, QarIZebArg::Out}) {
        const QarListValQarBaseUnknown_var parameters = parameters_.Of(mode).parameters;
        for (QarIZebParm_var entry : parameters) {
            QarBaseUnknown_var stored;
            const bool isParameter = UnderlyingSpec(entry, stored);
            if (only && stored != only) continue;
            // A wrapper is replaced by the object behind it, which sends the events. This has to
            // follow UnderlyingSpec, which finds that object from the original entry.
            if (IsWrapper(entry)) entry = stored;
            if (on)
                InsertCB(entry, mode, isParameter, stored);
            else
                RemoveCB(entry, mode, isParameter, stored);
        }
    }
}

// RemoveCB takes back what belongs to a single entry. The subscriptions to the feature's own
// updates serve all entries together, so they go here, when everything is switched off, and not
// with the first object that leaves.
void QarZebRelation::GereCBSurParameters(QarZeb::Boolean on)
{
    ListenToParameters(on);
    if (on)
        TellPublications();
    else if (const QarISpecEvents_var own = feature_)
        own->RemoveInterfaceSubscriptions(own, tag); // to its updates, made once for all objects among them
}

// Subscribes according to the kind of entry. For a feature the relation hears of its deletion, and
// of its own feature's updates in place of changed values. For a parameter it hears of the
// deletion, of a lost target if it is a proxy, and of changed values if it is an input. An output
// alone therefore doesn't start the relation.
void QarZebRelation::InsertCB(const QarIZebParm_var& parameter, int mode, int isParameter,
                              const QarISpecObject_var& stored)
{
    const QarISpecEvents_var own = feature_;
    // Nothing is subscribed for a relation in the source of a clipboard.
    if (!own || !parameter || QarSpecIsClipSource(feature_->GetFeatContainer())) return;
    if (!isParameter && !IsWrapper(parameter)) {
        if (const QarISpecEvents_var events = stored)
            own->AddSubscription(events, events->GetDeleteNotification(),
                                 &QarZebRelation::RespondingToDeleteFeatureNotif, tag, this);
        for (const char* event : {QarSpecNewEvents::UpdateEvent, QarSpecNewEvents::UpdateStampEvent})
            own->AddSubscription(own, event, &QarZebRelation::RespondingToFeatureUpdateNotif, tag, this);
        return;
    }
    const QarIParmEvents_var events = parameter;
    if (!events) return;
    own->AddSubscription(events, events->GetDeleteNotification(), &QarZebRelation::RespondingToDeleteNotif, tag, this);
    if (QarIProxyParmEvents_var(parameter))
        own->AddSubscription(events, QarZebProxy::targetDeletion, &QarZebRelation::RespondingToTargetDeletion, tag,
                             this);
    const bool isChangeFollowed =
        mode & QarIZebArg::In && !(parameter == ExistingActivity()); // which runs it by itself
    if (isChangeFollowed)
        own->AddSubscription(events, events->GetChangeValueNotification(), &QarZebRelation::RespondingToChangeNotif,
                             tag, this);
}

// Takes back the subscriptions of both modes, since the mode isn't looked at. For an entry that
// stays in the other mode, they have to be made again.
void QarZebRelation::RemoveCB(const QarIZebParm_var& parameter, int, int isParameter, const QarISpecObject_var& stored)
{
    const QarISpecEvents_var own = feature_;
    if (!own) return;
    // A proxy also has callbacks for loading and unloading, which FollowProxy sets outside the
    // tagged subscriptions.
    if (const QarIProxyParmEvents_var proxy = parameter) {
        LeaveProxy(proxy);
        own->RemoveSubscriptionsOn(proxy, QarZebProxy::targetDeletion, tag);
    }
    if (!isParameter || !parameter) {
        if (const QarISpecEvents_var events = stored)
            own->RemoveSubscriptionsOn(events, events->GetDeleteNotification(), tag);
    } else if (const QarIParmEvents_var events = parameter) {
        own->RemoveSubscriptionsOn(events, events->GetChangeValueNotification(), tag);
        own->RemoveSubscriptionsOn(events, events->GetDeleteNotification(), tag);
        // FollowOnlyChangesForAll may have put this subscription in the place of the ordinary one,
        // so both have to go.
        if (QarIList_var(parameter)) own->RemoveSubscriptionsOn(events, QarDuvList::changeForAll, tag);
    }
}

// Changes

void QarZebRelation::RespondingToChangeNotif(const char*, void*, QarNotification* notification, void*, int)
{
    if (!IsStarted() || !feature_ || !IsSubscribed() || !notification) return;
    const auto* change = QarCast<QarParmNotification>(notification);
    const QarIZebParm_var parameter = change ? change->GetObject() : QarBaseUnknown_var();
    const bool isChange = parameter && change->EffectiveChange();
    // A notification without an effective change is ignored, except while evaluation is forced.
    // Then the parameter may be null, which MustFollow takes as a change of unknown origin.
    if (!isChange && !QarZebParmServices::IsEvaluationForced()) return;
    if (QarZebRunningText::Changes(*feature_)) return; // a rule that reads what it writes doesn't start itself
    if (const QarIList_var list = place_.number ? QarZebExprServices::ObjectIn(parameter) : QarBaseUnknown_var()) {
        // A list may tell of changes that matter to other relations but not to this one. After the
        // first of them the relation asks for the narrower event and does nothing else.
        if (!QarDuvList::Concerns(list, *this)) return FollowOnlyChangesForAll(parameter);
        // If the relation reads a list that others may fill, its place among them may have changed
        // and is looked for later.
        const bool mayStandElsewhere = QarDuvList::MayHaveOtherDrivers(list) && !OnlyFillsInput(parameter);
        if (mayStandElsewhere) QarZebWaitingRelations::FindPlaceLater(*this);
    }
    // Has to be read before FollowLater, which clears mayHaveFollowed and may queue the relation.
    // If it already waits because of a real change, a list that returns to its former contents
    // mustn't make HaveTurn skip the run.
    const bool waitsForMore = evaluation_.isWaiting && !evaluation_.mayHaveFollowed;
    FollowLater(parameter);
    evaluation_.mayHaveFollowed = QarDuvList::TellOfReturn() && !waitsForMore;
    if (!feature_ || evaluation_.isWaiting) return; // shown when it was evaluated
    // The feature waits for calls and no caller reads this parameter, so its changes needn't be
    // heard any more.
    if (QarSpecUpdate::WaitsForCalls(*feature_) && !DoCallersRead(parameter)) return LeaveChangesOf(parameter);
    // While QarZebNoPropag is set, a relation that the user can fully access is shown even if it
    // isn't synchronous, unless it is a RelationSymetric.
    const bool isShown =
        IsSynchronous() || (QarZebNoPropag && UserAccess() == AccessFull && !feature_->IsSubTypeOf("RelationSymetric"));
    if (isShown) ShowEvaluated();
}

// Called when it turns out that they concern neither the relation nor who calls it, as long as it has this text.
void QarZebRelation::LeaveChangesOf(const QarIParmEvents_var& parameter)
{
    if (const QarISpecEvents_var own = feature_)
        own->RemoveSubscriptionsOn(parameter, parameter->GetChangeValueNotification(), tag);
}

// Of a list that the relation only fills. A proxy doesn't hand these on.
void QarZebRelation::FollowOnlyChangesForAll(const QarIParmEvents_var& list)
{
    const QarISpecEvents_var own = feature_;
    // Other lists keep the ordinary subscription, since nothing else would tell the relation of
    // their changes.
    if (!own || !QarCast<QarDuvList>(list->GetImpl())) return;
    LeaveChangesOf(list);
    own->AddSubscription(list, QarDuvList::changeForAll, &QarZebRelation::RespondingToChangeNotif, tag, this);
}

// Evaluates nothing: the feature has been updated already, and just the display has to follow.
void QarZebRelation::RespondingToFeatureUpdateNotif(const char*, void*, QarNotification*, void*, int)
{
    if (IsStarted() && feature_ && IsSubscribed()) ShowEvaluated();
}

// Deletions

void QarZebRelation::RespondingToDeleteNotif(const char*, void*, QarNotification* notification, void*, int)
{
    if (!IsStarted() || !feature_) return;
    if (const QarIZebParm_var parameter = QarZeb_GetInterfaceObject(notification)) OnParameterDeletion(parameter);
}

// A formula is deleted with the parameter that it computes.
static void RemoveFormula(const QarISpecObject_var& feature)
{
    // The father has to let go of the formula itself; without one it is deleted directly.
    if (const QarIParmPublisher_var father = feature->GetFather())
        father->RemoveChild(feature);
    else
        QarDelete(feature);
}

// The cases are tried in order. A deleted publication is dealt with first. Without cloning, or if
// the parameter is itself a publication, the relation is undone. A formula goes with its output.
// In what remains, the relation lives on with a replacement: a fixed placeholder if the parameter
// lies elsewhere, otherwise a clone.
void QarZebRelation::OnParameterDeletion(const QarIZebParm_var& parameter)
{
    if (!feature_ || !IsSubscribed() || QarSpecObjServices::WillBeRemoved(feature_)) return;
    if (const QarBaseUnknown_var publication = parameters_.PublicationOf(parameter)) return WarnOrDelete(publication);
    if (!DoWeClone() || ParmIsaPublication(parameter)) {
        UndoCreate(0);
        return QarRedraw(feature_);
    }
    if (QarZebIsFormula(this) && IsOutput(*this, parameter)) return RemoveFormula(feature_);
    // Told before the entry is replaced, while the relation is still as the user knows it.
    TellOfDeletion();
    if (LiesElsewhere(parameter))
        PutStandIn(QarSpecObject::Of(parameter), [&] { return QarZebMakeFixedPlaceholder(this, parameter); });
    else
        CreateClone(parameter);
    QarRedraw(feature_);
}

// The message is queued, not shown during the deletion. Nobody is told about relations that the
// user can't fully access.
void QarZebRelation::TellOfDeletion() const
{
    const QarIAlias_var alias = feature_;
    if (UserAccess() == AccessFull && alias && QarZebValueServices::AreJUXMessagesEnabled())
        QarZebValueServices::AddDelayedMessage(
            NULL_var, alias->GetAlias(), QarGetNlsString("QarZebErrors", "QarJUXDuvInParamWarning", {Name()}),
            QarGetNlsString("QarZebErrors", "QarJUXDuvInParamWarningHd"), "W", 0, "", 0, 0);
}

// The proxy keeps the last value, and follows the parameter again if that comes back. It doesn't know the items of a
// list: of one that was deleted while this document was closed, the relation has got a copy by now, if there can be
// any.
void QarZebRelation::RespondingToTargetDeletion(const char*, void* publisher, QarNotification*, void*, int)
{
    if (!IsStarted() || !feature_ || !IsSubscribed() || QarSpecObjServices::WillBeRemoved(feature_)) return;
    // Counted again, because the number may have changed with this deletion.
    deletedInputs_ = CountDeletedInputs();
    const QarIZebParm_var proxy = static_cast<QarBaseUnknown*>(publisher);
    if (!proxy->Type()->IsaKindOf(QarParmDictionary::ListType)) return TellOfDeletion();
    const QarVar<QarSpecObject> target = QarSpecObject::Of(proxy)->Referred(QarZebProxy::TargetKey());
    const QarIZebParm_var list = QarIList_var(target);
    if (!list) return;
    TellOfDeletion();
    PutStandIn(target, [&] { return QarZebMakeFixedPlaceholder(this, list); });
}

void QarZebRelation::RespondingToDeleteFeatureNotif(const char*, void*, QarNotification* notification, void*, int)
{
    if (!IsStarted() || !feature_ || !IsSubscribed()) return;
    // Relations of this type take no notice of deleted features.
    if (QarZebExprServices::IsKind(Type(), QarZebContext::EquivalentDimensionsType)) return;
    if (!DoWeClone()) return UndoCreate(0);
    const auto* deletion = QarCast<QarSpecNotification>(notification);
    const QarISpecObject_var deleted = deletion ? deletion->GetObject() : QarISpecObject_var();
    const QarDocument* document = QarZebParmServices::GetDocument(deleted);
    // A feature that goes because its document is closed or removed isn't replaced, and the user
    // gets no warning.
    if (!deleted || (document && (document->IsUnderRemove() || document->IsClosing()))) return;

    // Asked before the entries are replaced: afterwards no entry leads to the deleted feature, and
    // an output would be taken for an input.
    const bool isOutput = !parameters_.EntriesOf(QarIZebArg::Out, deleted).empty();
    if (isOutput && QarZebIsFormula(this)) return RemoveFormula(feature_);
    // The placeholder takes the type of the deleted instance, or the general feature type if there
    // is none. PutStandIn gets the function itself, while PutPlaceholder needs the finished
    // placeholder.
    const auto makePlaceholder = [&] {
        const QarIInstance_var instance = deleted;
        const QarIZebType_var type = instance ? QarTake(instance->Type()) : QarIType_var();
        return QarZebMakePlaceholderOfFeature(this, deleted, type ? type : QarZebContext::FeatureType);
    };
    if (LiesElsewhere(deleted))
        PutStandIn(QarSpecObject::Of(deleted), makePlaceholder);
    else
        PutPlaceholder(deleted, makePlaceholder());
    // The null parameter and the 0 lead RemoveCB to the branch for features, which drops the
    // subscription to the deletion.
    RemoveCB(NULL_var, isOutput ? QarIZebArg::Out : QarIZebArg::In, 0, deleted);
    SendChangeVisuNotification();
    ChangeVisuForOut();
    // feature_ is looked at again because the notifications above may have led to its removal.
    if (UserAccess() != AccessFull || QarSpecObjServices::WillBeRemoved(feature_)) return;
    // The scope has to be open before the warning is thrown.
    const QarErrorScope warning(QarErrorScope::Show);
    QarJUXDuvInParamWarning(QarGetNlsString("QarZebErrors", "QarJUXDuvInFeatWarning", {Name()}), NULL_var,
                            QarJUXErrorSeverity::Warning, " ")
        .Throw();
}

// Replaces the entries of the deleted feature, and no others: those may lead to documents that aren't open.
void QarZebRelation::PutPlaceholder(const QarISpecObject_var& deleted, const QarIZebParm_var& placeholder)
{
    // Without a placeholder the entries stay as they are.
    if (!placeholder) return;
    Append(placeholder);
    // The feature may be input and output at once and may stand in several places. Replacing keeps
    // the positions, so the numbers found beforehand stay valid during the loop.
    for (const QarIZebArg::Mode mode : {QarIZebArg::In, QarIZebArg::Out})
        for (const int position : parameters_.EntriesOf(mode, deleted))
            parameters_.Replace(mode, position, placeholder);
}

// Outputs in other documents

void QarZebRelation::FollowProxy(const QarIProxyParmEvents_var& proxy, bool isLoaded)
{
    // Listens for the one event that can come next: unloading if the target is loaded, loading if
    // it isn't. The former callbacks are removed first, so that repeated calls don't pile them up.
    if (!proxy) return;
    LeaveProxy(proxy);
    if (isLoaded)
        AddCallback(this, proxy, proxy->GetUnloadNotification(), &QarZebRelation::RespondingToUnLoadProxyTarget);
    else
        AddCallback(this, proxy, proxy->GetLoadNotification(), &QarZebRelation::RespondingToLoadProxyTarget);
}

// Removes both callbacks, since it isn't known here which of the two was set.
void QarZebRelation::LeaveProxy(const QarIProxyParmEvents_var& proxy)
{
    if (!proxy) return;
    for (const char* event : {proxy->GetLoadNotification(), proxy->GetUnloadNotification()})
        RemoveCallbacksOn(this, proxy, event, nullptr);
}

void QarZebRelation::RespondingToLoadProxyTarget(const char*, void*, QarNotification*, void*, int)
{
    // The target can be reached again, so the outputs are taken anew.
    if (feature_) TakeOutputs();
}

void QarZebRelation::RespondingToUnLoadProxyTarget(const char*, void* publisher, QarNotification*, void*, int)
{
    // Changes over to waiting for the load event, which brings the outputs back through
    // RespondingToLoadProxyTarget.
    if (feature_) FollowProxy(static_cast<QarBaseUnknown*>(publisher), false);
}

void QarZebRelation::RespondingToRemoveContainer(const char*, void*, QarNotification*, void*, int)
{
    // The relation is undone together with the container.
    if (IsStarted() && feature_) UndoCreate(0);
}
