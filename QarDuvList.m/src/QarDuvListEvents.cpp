/*
 * Keeps a list informed of its items and of the documents they come from, and passes the news on
 * to those who read the list. InsertCB and RemoveCB count the places of each item in watched_, so
 * that an item is subscribed to once however often it occurs, while linked_ maps a stored link to
 * the item behind it. GereCB rebuilds all of this from the stored items, or just drops the
 * subscriptions. News of an item is told at once, or waits in tellers_ when it comes from a list
 * during a change; document events make the list look again for items that came or went.
 */
#include "LifeCycleObject.h"
#include "QarCallbackManager.h"
#include "QarDuvList.h"
#include "QarEnvironment.h"
#include "QarFollowing.h"
#include "QarIParmEvents.h"
#include "QarIProxyObject.h"
#include "QarIRedrawEvent.h"
#include "QarISpecEvents.h"
#include "QarISpecProxy.h"
#include "QarIZebKnowledgeMorlanLink.h"
#include "QarIZebRelationExp.h"
#include "QarMemoryReserve.h"
#include "QarOneChange.h"
#include "QarSession.h"
#include "QarSpecNotification.h"
#include "QarSpecObjServices.h"
#include "QarSpecObject.h"
#include "QarUndoneSince.h"
#include "QarZebParmServices.h"
#include "QarZebProxy.h"
#include "QarZebReaders.h"
#include "QarZebRelation.h"
#include "QarZebSetting.h"
#include "QarZebSpecKeys.h"
#include "QarZebWaitingRelations.h"

#include <algorithm>
#include <string_view>
#include <unordered_set>

// What a list hears of its items. Subscriptions aren't stored.

namespace
{
// Whether the list subscribes as other features do, through its own event service.
bool UsesEventService()
{
    static const bool isOn = QarGetEnvValue("QarDuvList_BadSubscriptions") == 0;
    return isOn;
}

} // namespace

QarBaseUnknown_var QarDuvList::Behind(const QarISpecObject_var& stored)
{
    const QarIZebKnowledgeMorlanLink_var link = stored;
    QarBaseUnknown_var object;
    const bool isWithinReach = link && SUCCEEDED(link->GetParameter(object, 0)) && object;
    return isWithinReach ? object : QarBaseUnknown_var(stored);
}

bool QarDuvList::HasPlace(const QarISpecObject_var& stored) const
{
    return watched_.contains(stored->Identity()) || linked_.contains(stored->Identity());
}

void QarDuvList::InsertCB(const QarISpecObject_var& stored)
{
    const QarBaseUnknown_var item = Behind(stored);
    const QarBaseUnknown* identity = item ? item->Identity() : nullptr;
    // Kept because the link may no longer lead to its item when RemoveCB has to find the entry.
    if (item != stored) linked_[stored->Identity()] = identity;
    const QarSpecObject* feature = QarSpecObject::Of(item);
    // Another container can belong to the same document: then documents are followed, but
    // refersElsewhere_ is not set.
    if (!feature || feature->Container() != Feature().Container()) {
        FollowDocuments();
        refersElsewhere_ |= QarZebParmServices::GetDocument(item) != Feature().GetDocument();
    }
    Watched& watched = watched_[identity];
    // A second place of the same item only raises the count from 1 to 2. An entry whose object has
    // gone since is filled and subscribed anew.
    if (watched.places++ && watched.item.GetComponent()) return;
    watched.item = item;
    // Items that are not there share the entry under the null key; lack_ lasts as long as that
    // entry.
    if (!item && !lack_) lack_.emplace();
    holdsLists_ |= !!QarIList_var(item);
    if (item) Subscribe(watched);
}

// Takes away one place of what is stored. True when it was the last one; a link has just one.
bool QarDuvList::RemoveCB(const QarISpecObject_var& stored)
{
    const QarBaseUnknown* identity = stored ? stored->Identity() : nullptr;
    const auto link = linked_.find(identity);
    const bool isLink = link != linked_.end();
    if (isLink) {
        identity = link->second;
        linked_.erase(link);
    }
    const auto watched = watched_.find(identity);
    if (watched == watched_.end()) return true;
    // With two links to one parameter, removing the first lowers its places to 1 and returns true,
    // so Discard may delete that link while the subscription stays for the other.
    if (--watched->second.places) return isLink;
    Unsubscribe(watched->second);
    watched_.erase(watched);
    if (!identity) lack_.reset();
    return true;
}

void QarDuvList::Subscribe(Watched& watched)
{
    const QarBaseUnknown_var item = watched.item.GetComponent();
    const auto subscribe = [&](const char* event, QarEventMethod method) {
        return UsesEventService() ? AddSubscription(item, event, method, QarIList::ClassName(), nullptr)
                                  : AddCallback(this, item, event, method);
    };
    if (const QarIParmEvents_var parameter = item) {
        const bool isProxy = !!QarIProxyObject_var(item);
        watched.deletion = subscribe(isProxy ? QarZebProxy::targetDeletion : parameter->GetDeleteNotification(),
                                     &QarDuvList::RespondingToDeleteNotif);
        watched.change = subscribe(parameter->GetChangeValueNotification(), &QarDuvList::RespondingToChangeNotif);
        return;
    }
    if (const QarISpecEvents_var feature = item)
        watched.deletion = subscribe(feature->GetDeleteNotification(), &QarDuvList::RespondingToDeleteNotif);
    // The evaluation of a text changes nothing that others can read of the relation, unless it tells them.
    const char* change = QarIZebRelationExp_var(item) ? QarZebNewsEvent : QarSpecNewEvents::UpdateStampEvent;
    watched.change = AddCallback(this, item, change, &QarDuvList::RespondingToChangeNotif);
}

void QarDuvList::Unsubscribe(Watched& watched)
{
    const QarBaseUnknown_var item = watched.item.GetComponent();
    // Setting each number to 0 lets this be called again without removing a subscription twice, as
    // GereCB(1) does after GereCB(0).
    for (int* subscription : {&watched.deletion, &watched.change})
        if (const int number = std::exchange(*subscription, 0); number && item) RemoveCallback(this, item, number);
}

// Hears from now on when documents are opened and closed: items of others come and go with these.
void QarDuvList::FollowDocuments()
{
    QarSession* session = QarSession::GetPtrSession();
    if (!session || std::exchange(followsDocuments_, true)) return;
    knowsItemsAt_ = session->Changes();
    doAnyFollowDocuments_ = true;
    for (const char* event : {session->GetContainerOpenNotification(), session->GetDocumentRemoveNotification()})
        AddCallback(this, session, event, &QarDuvList::RespondingToDocumentNotif);
}

// Called when the list has got items without hearing of these.
void QarDuvList::FollowItems()
{
    // Proxies are put in place first, so that GereCB subscribes to what is stored in the end.
    // FollowDeletions comes last, as it does nothing until GereCB has found that documents matter.
    TakeOwnProxies();
    GereCB(1);
    FollowDeletions();
}

void QarDuvList::RespondingToDocumentNotif(const char*, void*, QarNotification*, void*, int)
{
    // Counted before the entries are rebuilt. If 3 places lacked their item and 1 does now, the
    // readers are told; more absent items alone are no reason to.
    const int formerlyAbsent = CountAbsentItems();
    refersElsewhere_ ? FollowItems() : FollowDeletions(); // proxies stay the same
    const unsigned last = std::exchange(knowsItemsAt_, QarSession::GetPtrSession()->Changes());
    const auto mayHaveChanged = [&](const auto& watched) {
        return MayHaveChanged(watched.second.item.GetComponent(), last);
    };
    const QarZebSetting ofReturn(tellOfReturn_, true);
    if (CountAbsentItems() < formerlyAbsent || std::ranges::any_of(watched_, mayHaveChanged)) Tell(Audience::Readers);
}

bool QarDuvList::FollowsDocuments(const QarIList_var& list)
{
    const auto* stored = list ? QarCast<QarDuvList>(list->GetImpl()) : nullptr;
    return stored && stored->followsDocuments_;
}

// Those without a last value.
int QarDuvList::CountAbsentItems() const
{
    const auto absent = watched_.find(nullptr);
    return absent == watched_.end() ? 0 : absent->second.places;
}

// Without telling the list. A proxy notices that; any other item of another document has told since this one is open.
bool QarDuvList::MayHaveChanged(const QarBaseUnknown_var& item, unsigned since) const
{
    if (const QarISpecProxy_var proxy = item) return proxy->FoundChangeAt() > since;
    // Restore sets knowsItemsAt_ to 0, and then an item of another document counts as changed even
    // if it is no proxy, since the list can't know what happened to it before.
    return !since && item && QarZebParmServices::GetDocument(item) != Feature().GetDocument();
}

bool QarDuvList::LacksItems(const QarIList_var& list)
{
    std::unordered_set<const QarDuvList*> seen; // lists may hold each other
    std::vector<const QarDuvList*> lists;
    const auto add = [&](const QarIList_var& next) {
        const auto* stored = next ? QarCast<QarDuvList>(next->GetImpl()) : nullptr;
        if (stored && seen.insert(stored).second) lists.push_back(stored);
    };
    if (DoesAnyLackItems()) add(list);
    // By index, since add may enlarge the vector and move its elements while the loop runs.
    for (std::size_t i = 0; i < lists.size(); ++i) {
        if (lists[i]->lack_) return true;
        if (!lists[i]->holdsLists_) continue;
        for (const auto& [identity, watched] : lists[i]->watched_) add(watched.item.GetComponent());
    }
    return false;
}

// Drops all subscriptions; the list still knows what it holds. Not 0: then makes them for the items that are there now.
void QarDuvList::GereCB(int on)
{
    followsItems_ = on;
    NoteOtherItems();
    if (!on && std::exchange(followsDocuments_, false)) RemoveSubscriberCallbacks(this, QarSession::GetPtrSession());
    for (auto& [identity, watched] : watched_) Unsubscribe(watched);
    // Places and links stay known here, so that HasPlace and RemoveCB still work for a silenced
    // list.
    if (!on) return;
    watched_.clear();
    linked_.clear();
    lack_.reset();
    holdsLists_ = refersElsewhere_ = false;
    // A list that shares another's items listens to that list alone and hears of the items through
    // it.
    if (const QarVar<QarSpecObject> shared = Shared()) return InsertCB(shared);
    for (int i = 1; i <= GetSize(); ++i) InsertCB(Stored(i));
    // Noted items may come back with their document, even if no present item lies elsewhere.
    if (Feature().GetListSize(Key().deleted)) FollowDocuments();
}

// Relations have their turn once all lists have heard.
void QarDuvList::RespondingToChangeNotif(const char*, void* publisher, QarNotification*, void*, int)
{
    NoteOtherItems();
    const QarBaseUnknown_var item = static_cast<QarBaseUnknown*>(publisher);
    if (QarUndoneSince::IsUndone(QarSpecObject::Of(item), &Feature())) return;
    const QarIList_var list = item;
    const bool isHandedOn = change_ && list;
    // Lists may hold each other, so news that returns while this list is handing on stops here.
    // During a change, news from a list is also dropped once lastChange_ has reached change_, as
    // when both are 7.
    if (isHandingOn_ || (isHandedOn && lastChange_ >= change_)) return;
    const bool isShownItem = list && item == Shared(), isValue = !list && QarIZebParm_var(item);
    const Audience readers = isValue ? Audience::SettledReaders : Audience::Readers;
    const Teller teller{this, isShownItem ? QarCast<QarDuvList>(list->GetImpl())->audience_ : readers, isShownItem};
    if (isHandedOn) {
        const QarMemoryReserve forTheRow(std::nothrow);
        tellers_->push_back(teller);
        return;
    }
    const QarZebSetting handingOn(isHandingOn_, true);
    TellInTurn(teller);
}

void QarDuvList::SuppressEvents()
{
    GereCB(0);
    QarRedraw(GetImpl(0));
}

void QarDuvList::Restore()
{
    GereCB(1);
    // Must follow GereCB, where FollowDocuments may set the present count.
    knowsItemsAt_ = 0;
}

void QarDuvList::RestoreEvents()
{
    FollowItems();
    QarRedraw(GetImpl(0));
}

void QarDuvList::BeingDeleted()
{
    {
        std::map<const QarBaseUnknown*, QarIZebParm_var> copies;
        // Declared after copies, so that the pointer is reset before the map goes.
        const QarZebSetting forReaders(copiesForReaders_, &copies);
        CopyItemsOfFormula();
        QarZebParmAdapter::BeingDeleted(); // whoever hears of it may copy the items
    }
    // Only after the readers have heard, for they may still copy items; what the list has made for
    // itself goes last.
    GereCB(0);
    LeaveShared();
    QarDelete(SizeOf(Feature()));
    QarDelete(QarIZebParm_var(Feature().GetSpecObject(Key().operationResult)));
}
