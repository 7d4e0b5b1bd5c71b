/*
 * Keeps a reaction listening to its sources, or to its owner, for the event stored in its
 * attributes. Attach is the centre: it drops the earlier subscriptions, follows the activity
 * parameter and, if the reaction is active, makes a listener and puts it on the objects to watch.
 * Restoring, copying, placing under a father and a change of activity lead there, while leaving
 * memory and deletion lead to Detach. The members listener_, instances_ and warnedOf_ record what
 * was subscribed, so that Detach can undo it.
 */
#include "QarJuxReaction.h"

#include "QarIParmEvents.h"
#include "QarIRedrawEvent.h"
#include "QarIZebInst.h"
#include "QarIZebParmFactory.h"
#include "QarIZebRelationSet.h"
#include "QarMsgCatalog.h"
#include "QarParmNotification.h"
#include "QarReferenceProduct.h"
#include "QarSession.h"
#include "QarSpecNotification.h"
#include "QarSpecObjServices.h"
#include "QarZebParmFunctions.h"
#include "QarZebReaders.h"
#include "QarZebRecordChange.h"
#include "QarZebRelationFeatureFactory.h"
#include "QarZebServices.h"
#include "QarZebSpecKeys.h"
#include "QarZebValueServices.h"

#include <algorithm>

QAR_EXTENSION(QarJuxReaction, "juxReaction");

// What the reaction watches, for which event, and its action. The listener follows a change at the next restore.

template <class Write>
HRESULT QarJuxReaction::Change(const char* label, const Write& write)
{
    const QarISpecAttrAccess_var attributes = Attributes();
    if (!attributes) return E_FAIL;
    // The status of write decides: after a failure neither the readers are told nor a change
    // recorded.
    const HRESULT status = write(*attributes);
    if (FAILED(status)) return status;
    QarZebTellReaders(GetSpecObject());
    QarZebRecordChange(GetSpecObject(), QarZebChangeKind::Change, label);
    return S_OK;
}

HRESULT QarJuxReaction::SetReactionType(int type)
{
    return Change("Reaction : change ReactionType", [&](QarISpecAttrAccess& attributes) {
        return attributes.SetInteger(QARZEB_SPECKEY_reactionType, type);
    });
}

HRESULT QarJuxReaction::SetTypeSource(const QarUnicodeString& type)
{
    // Stored as a list of one string, which is why GetTypeSource reads entry 1. The event is kept
    // in the same way.
    return Change("Reaction : change TypeSource", [&](QarISpecAttrAccess& attributes) {
        return attributes.SetStrings(QARZEB_SPECKEY_typeSource, {type});
    });
}

HRESULT QarJuxReaction::SetEventToReact(const QarUnicodeString& event)
{
    return Change("Reaction : change EventToReact",
                  [&](QarISpecAttrAccess& attributes) { return attributes.SetStrings(QARZEB_SPECKEY_event, {event}); });
}

HRESULT QarJuxReaction::SetAction(const QarISpecObject_var& action)
{
    return Change("Reaction : change Action", [&](QarISpecAttrAccess& attributes) {
        return attributes.SetSpecObject(QARZEB_SPECKEY_reactionAction, action);
    });
}

HRESULT QarJuxReaction::SetSourceList(const QarListValQarBaseUnknown_var& sources)
{
    return Change("Reaction : change SourceList", [&](QarISpecAttrAccess& attributes) {
        // The new sources replace the old ones, so the list is emptied first. Objects that are
        // neither features nor parameters are skipped.
        attributes.ClearValue(QARZEB_SPECKEY_sourceList);
        for (const QarBaseUnknown_var& source : sources)
            if (QarISpecObject_var(source) || QarIZebParm_var(source))
                QarZeb_SetSpecObject(&attributes, QARZEB_SPECKEY_sourceList, source, 0);
        // The deletion warnings move to the new sources at once, without waiting for the restore
        // that the listener needs.
        WarnOfDeletion(sources);
        return S_OK;
    });
}

HRESULT QarJuxReaction::GetReactionType(int& type)
{
    const QarISpecAttrAccess_var attributes = Attributes();
    // On failure type is 0, which is also the type of a reaction to its sources; the status tells
    // the two apart.
    type = attributes ? attributes->GetInteger(QARZEB_SPECKEY_reactionType) : 0;
    return attributes ? S_OK : E_FAIL;
}

HRESULT QarJuxReaction::GetTypeSource(QarUnicodeString& type)
{
    const QarISpecAttrAccess_var attributes = Attributes();
    type = attributes ? attributes->GetString(QARZEB_SPECKEY_typeSource, 1) : QarUnicodeString();
    return attributes ? S_OK : E_FAIL;
}

HRESULT QarJuxReaction::GetEventToReact(QarUnicodeString& event)
{
    const QarISpecAttrAccess_var attributes = Attributes();
    event = attributes ? attributes->GetString(QARZEB_SPECKEY_event, 1) : QarUnicodeString();
    return attributes ? S_OK : E_FAIL;
}

HRESULT QarJuxReaction::GetAction(QarISpecObject_var& action)
{
    const QarISpecAttrAccess_var attributes = Attributes();
    action = attributes ? attributes->GetSpecObject(QARZEB_SPECKEY_reactionAction) : QarISpecObject_var();
    return attributes ? S_OK : E_FAIL;
}

HRESULT QarJuxReaction::GetSourceList(QarListValQarBaseUnknown_var*& sources)
{
    const bool isThere = !!Attributes();
    // The caller owns the new list. On failure the pointer is null.
    sources = isThere ? new QarListValQarBaseUnknown_var(Sources()) : nullptr;
    return isThere ? S_OK : E_FAIL;
}

// The attributes must be there, as GetSourceList makes sure before calling.
QarListValQarBaseUnknown_var QarJuxReaction::Sources() const
{
    const QarISpecAttrAccess_var attributes = Attributes();
    QarListValQarBaseUnknown_var sources;
    for (int i = 1; i <= attributes->GetListSize(QARZEB_SPECKEY_sourceList); ++i) {
        QarBaseUnknown_var source;
        QarZeb_GetSpecObject(attributes, QARZEB_SPECKEY_sourceList, source, i);
        // An entry that yields no object is kept as null, so the list is as long as the
        // attribute's, and CountReachable can tell how many sources are there now.
        sources.Append(source);
    }
    return sources;
}

QarBaseUnknown_var QarJuxReaction::Owner() const
{
    QarBaseUnknown_var owner;
    if (QarZebServices::IsSpecUnderUdF(GetSpecObject(), owner)) return owner;
    // Climbs out of nested relation sets: for a reaction in a set that lies in another set under a
    // part, father ends at the part, whose reference product is the owner.
    QarISpecObject_var father = GetFather();
    while (QarIZebRelationSet_var(father)) father = father->GetFather();
    return QarReferenceProduct(father);
}

// Activity

QarIZebParm_var QarJuxReaction::ExistingActivity() const
{
    // Looks the parameter up without creating it, so it can be used while merely asking for the
    // state.
    const QarISpecAttrAccess_var attributes = Attributes();
    return attributes ? attributes->GetSpecObject(QARZEB_SPECKEY_relactive) : QarISpecObject_var();
}

HRESULT QarJuxReaction::ActivityFacet(QarIZebParm_var& activity)
{
    activity = ExistingActivity();
    const QarIZebParmFactory_var factory = GetContainer();
    // Returns S_OK even when there is no factory and activity stays null, so callers must test the
    // parameter and not the status. A parameter made here starts as true, which makes a new
    // reaction active.
    if (activity || !factory) return S_OK;
    activity = factory->CreateBoolean("Activity", QarZeb::True);
    Attributes()->SetSpecObject(QARZEB_SPECKEY_relactive, activity);
    Append(activity);
    return S_OK;
}

bool QarJuxReaction::IsActive() const
{
    const QarIZebParm_var activity = ExistingActivity();
    // No parameter means active, but one without a value means inactive.
    return !activity || (activity->IsSet() && activity->Value()->AsBoolean());
}

HRESULT QarJuxReaction::IsActivated(int& active)
{
    QarIZebParm_var activity;
    ActivityFacet(activity);
    active = activity && IsActive();
    return S_OK;
}

HRESULT QarJuxReaction::SetActivationStatus(const int& active)
{
    QarIZebParm_var activity;
    ActivityFacet(activity);
    if (!activity) return E_FAIL;
    QarZebParmServices::Update(GetSpecObject());
    activity->Valuate(QarZeb::Boolean(active ? QarZeb::True : QarZeb::False));
    // Must follow Valuate: Restore calls Attach, which reads the new value to decide whether to
    // listen.
    Restore();
    QarZebRecordChange(GetSpecObject(), QarZebChangeKind::Change, "Reaction : change Activity");
    return S_OK;
}

void QarJuxReaction::FollowActivity()
{
    const QarISpecEvents_var own = GetSpecObject();
    if (const QarIParmEvents_var activity = ExistingActivity())
        own->AddSubscription(activity, activity->GetChangeValueNotification(), &QarJuxReaction::OnActivityChange,
                             QarIJuxReaction::ClassName(), this);
}

void QarJuxReaction::OnActivityChange(const char*, void*, QarNotification* notification, void*, int)
{
    const auto* change = QarCast<QarParmNotification>(notification);
    // Nothing happens while nbinit_ is zero, for a notification of another kind, or when the value
    // hasn't really changed.
    if (!QarZebRelationFeatureFactory::nbinit_ || !change || !change->EffectiveChange()) return;
    Attach();
    QarRedraw(GetSpecObject());
}

// Children

QarISpecAttrKey_var QarJuxReaction::CompAttrKey() { return QARZEB_SPECKEY_relcomp; }

void QarJuxReaction::Append(const QarISpecObject_var& child)
{
    QarZebDescendants::Append(child);
    QarZebRecordChange(GetSpecObject(), QarZebChangeKind::Change, "Reaction : Append d'un feature");
}

void QarJuxReaction::RemoveChild(const QarISpecObject_var& child)
{
    QarZebDescendants::RemoveChild(child);
    QarZebRecordChange(GetSpecObject(), QarZebChangeKind::Change, "Reaction : Remove d'un feature");
}

// Listening

void QarJuxReaction::Attach()
{
    // Starting from nothing keeps repeated calls, as from Restore after OnActivityChange, from
    // doubling the subscriptions.
    Detach();
    if (!GetSpecObject()) return;
    // Stands before the test of the activity, so that an inactive reaction still hears when it is
    // switched on again.
    FollowActivity();
    if (!IsActive()) return;
    // With a type other than these two the reaction follows its activity and listens to nothing
    // else. Deletion warnings and the watch on documents belong to sources; the owner gets
    // neither.
    constexpr int onSources = 0, onOwner = 1;
    int type = onSources;
    GetReactionType(type);
    if (type == onSources) {
        const QarListValQarBaseUnknown_var sources = Sources();
        WarnOfDeletion(sources);
        FollowDocuments(sources);
        Listen(sources);
    } else if (type == onOwner) {
        if (const QarBaseUnknown_var owner = Owner()) Listen({owner});
    }
}

void QarJuxReaction::Listen(const QarListValQarBaseUnknown_var& objects)
{
    QarUnicodeString event;
    GetEventToReact(event);
    // The listener is made for one event, so a changed event needs a new listener and not just new
    // sources.
    listener_ = QarMake<QarJuxSpecificListener>(event, this);
    // Outside instance mode the listener takes the objects itself. In instance mode it is added to
    // each object that is an instance, others being skipped, and instances_ remembers these for
    // Detach.
    if (!listener_->IsInstanceMode()) return listener_->SetSources(objects);
    for (const QarIInstance_var instance : objects) {
        if (!instance) continue;
        instance->AddInstanceListener(listener_);
        instances_.push_back(instance);
    }
}

// Ends the subscriptions at once, not with the listener, which a running action keeps alive.
void QarJuxReaction::Detach()
{
    StopWarning();
    // Ends what FollowDocuments has set on the session.
    RemoveSubscriberCallbacks(this, QarSession::GetPtrSession());
    // The member is emptied before the listener is touched, so a Detach that comes in meanwhile
    // finds nothing left to undo. The local variable keeps the listener alive until the instances
    // have let go of it.
    const QarVar<QarJuxSpecificListener> listener = std::exchange(listener_, {});
    if (!listener) return;
    listener->SetSources({});
    for (const QarIInstance_var& instance : std::exchange(instances_, {})) instance->RemoveInstanceListener(listener);
}

// Sources in other documents come and go with these.

static int CountReachable(const QarListValQarBaseUnknown_var& sources)
{
    return static_cast<int>(std::ranges::count_if(sources, [](const QarBaseUnknown_var& source) { return !!source; }));
}

void QarJuxReaction::FollowDocuments(const QarListValQarBaseUnknown_var& sources)
{
    // The count that OnDocumentsChange compares with. Of three sources with one in a closed
    // document, 2 are reachable; when that document opens the count is 3, which differs, and the
    // reaction is restored.
    reachable_ = CountReachable(sources);
    const QarDocument* document = QarZebParmServices::GetDocument(GetSpecObject());
    // A null source counts as outside, since its document may be opened later.
    const auto isInside = [&](const QarBaseUnknown_var& source) {
        return source && QarZebParmServices::GetDocument(source) == document;
    };
    // If the sources are all in the reaction's own document, or there are none, the session
    // needn't be watched.
    if (std::ranges::all_of(sources, isInside)) return;
    QarSession* session = QarSession::GetPtrSession();
    for (const char* event : {session->GetContainerOpenNotification(), session->GetDocumentRemoveNotification()})
        AddCallback(this, session, event, &QarJuxReaction::OnDocumentsChange);
}

void QarJuxReaction::OnDocumentsChange(const char*, void*, QarNotification*, void*, int)
{
    // Restoring leads through Attach back to FollowDocuments, which stores the new count.
    // Documents that don't alter the count cause no work.
    if (GetSpecObject() && CountReachable(Sources()) != reachable_) Restore();
}

// Deleted sources

void QarJuxReaction::WarnOfDeletion(QarListValQarBaseUnknown_var sources)
{
    // Comes before the test below, so that no earlier warning is left over when that test ends the
    // method.
    StopWarning();
    if (QarZebServices::IsSpecUnderUdF(GetSpecObject())) return;
    // A source listed twice would otherwise warn twice. The list is passed by value, so the
    // caller's keeps its duplicates.
    sources.RemoveDuplicates();
    for (const QarISpecEvents_var source : sources) {
        if (!source) continue;
        AddCallback(this, source, source->GetDeleteNotification(), &QarJuxReaction::OnSourceDeletion);
        // Remembered because StopWarning must name the same objects, even after the source list
        // has changed.
        warnedOf_.push_back(source);
    }
}

void QarJuxReaction::StopWarning()
{
    for (const QarISpecEvents_var& source : std::exchange(warnedOf_, {}))
        RemoveCallbacksOn(this, source, source->GetDeleteNotification(), nullptr);
}

void QarJuxReaction::OnSourceDeletion(const char*, void*, QarNotification* notification, void*, int)
{
    const auto* deletion = QarCast<QarSpecNotification>(notification);
    const QarISpecObject_var reaction = GetSpecObject(), source = deletion ? deletion->GetObject() : reaction;
    const QarUnicodeString name = Name();
    if (!QarZebValueServices::AreJUXMessagesEnabled() || !source || !reaction || !name.GetLengthInChar()) return;
    // A reaction that is about to be removed itself needs no warning about its sources.
    if (QarSpecObjServices::WillBeRemoved(reaction)) return;
    constexpr const char* catalog = "QarJuxReaction";
    QarZebValueServices::AddDelayedMessage(
        NULL_var, name, QarGetNlsString(catalog, "FeatureDeletionWarning", {source->GetDisplayName(), name}),
        QarGetNlsString(catalog, "FeatureDeletionSummary"), "W", 0, "", 0, 0);
}

// Its life

void QarJuxReaction::Restore()
{
    QarIZebParm_var activity;
    // Goes before Attach, which follows the activity parameter only if it already exists.
    ActivityFacet(activity);
    Attach();
    NameAction();
}

void QarJuxReaction::NameAction()
{
    const QarISpecObject_var action = QarOwnActionOf(this);
    if (!action) return;
    const QarUnicodeString name = GetSpecObject()->GetDisplayName();
    // Compared first, so that a restore which changes nothing doesn't write to the action.
    if (action->GetDisplayName() != name) action->SetDisplayName(name);
}

void QarJuxReaction::SuppressEvents()
{
    // The activity parameter keeps its value, so RestoreEvents brings listening back just as that
    // value demands.
    Detach();
    QarRedraw(GetSpecObject());
}

void QarJuxReaction::RestoreEvents()
{
    Attach();
    QarRedraw(GetSpecObject());
}

void QarJuxReaction::Copied() { Attach(); }

// Its name is given when it is placed, and its owner is known then.
void QarJuxReaction::OnNewFather(const char*, void*, QarNotification*, void*, int)
{
    const QarISpecObject_var feature = GetSpecObject(), father = GetFather();
    if (!father) return;
    // A name that the feature already has is kept when it gets a new father.
    if (!feature->GetDisplayName().GetLengthInChar()) feature->SetAutoNameFather(father);
    Attach();
}

void QarJuxReaction::LetGo(int closing)
{
    Detach();
    // With closing set, the feature's node isn't removed from the display and no deletion is
    // recorded, but the subscriptions have ended all the same.
    if (const QarISpecObject_var feature = GetSpecObject(); feature && !closing) {
        if (const QarIRedrawEvent_var node = feature) node->RedrawRemoval();
        QarZebRecordChange(feature, QarZebChangeKind::Deletion, "Suppression Reaction");
    }
    // The base class comes last, because the steps above still need the feature.
    QarZebDescendants::LetGo(closing);
}

void QarJuxReaction::ChangeComponentState(int from, int to)
{
    // The previous state plays no part here. On entering memory the reaction waits for its father,
    // and OnNewFather then attaches it; on leaving memory it detaches, so that nothing calls it
    // there.
    constexpr int inMemory = 1, outOfMemory = 2;
    if (to == inMemory)
        AddCallback(this, GetSpecObject(), QarSetFatherNotification::ClassName(), &QarJuxReaction::OnNewFather);
    if (to == outOfMemory) Detach();
    QarZebDescendants::ChangeComponentState(from, to);
}
