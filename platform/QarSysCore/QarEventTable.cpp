/*
 * Records who listens to which event of which object, and calls them. The subscriptions lie with
 * the publisher, sorted by id; one shared table hands out the ids, keeps the kinds and knows the
 * publishers of each subscriber. Add appends to the publisher's list, and Sent walks through it
 * under a Calling. Ending a subscription usually just marks it, and Compact removes marked ones
 * once no walk goes on. While late events are held, listeners get a copied notification later, and
 * those that hand changes on get the original at once.
 */
#include "QarEventTable.h"

#include "QarCallListener.h"
#include "QarLateEvents.h"
#include "QarParmNotification.h"
#include "QarSpecNotification.h"
#include "QarSubscriptions.h"
#include "QarSysWeakRef.h"
#include "QarZebValuePlaces.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cstdint>
#include <limits>
#include <string>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

namespace
{
using Kind = QarSubscriptions::Kind;
using Subscription = QarSubscriptions::Subscription;

constexpr std::size_t few = 32; // are searched faster than an index
// Ids begin at 1, so a search from 0 to AnyId covers them all.
constexpr int AnyId = std::numeric_limits<int>::max();

// The subscriptions of one subscriber with these numbers. The visitor may end them.
template <class Visitor>
void ForEachBy(const QarBaseUnknown* subscriber, QarSubscriptions& subscriptions, int firstId, int lastId,
               const Visitor& visit)
{
    std::vector<Subscription>& all = subscriptions.all;
    if (!subscriptions.index) {
        // The visitor may end an entry, which only marks it, so the list neither shrinks nor moves
        // during this loop.
        for (Subscription& each : all)
            if (each.subscriber == subscriber && !each.isGone && firstId <= each.id && each.id <= lastId) visit(each);
        return;
    }
    const auto& ids = subscriptions.index->bySubscriber;
    for (auto next = ids.lower_bound({subscriber, firstId}); next != ids.end();) {
        // Steps on before the visit, because ending the subscription takes its pair out of the
        // index, and an iterator still on it would be lost.
        const auto [owner, id] = *next++;
        if (owner != subscriber || id > lastId) return;
        // Ids only grow and new entries go to the end, so the list is sorted by id and a binary
        // search finds the entry.
        visit(*std::ranges::lower_bound(all, id, {}, &Subscription::id));
    }
}

bool HasAnyBy(const QarBaseUnknown* subscriber, const QarSubscriptions& subscriptions)
{
    if (const auto& index = subscriptions.index) {
        // No id is 0, so this finds the subscriber's first pair, or that of another owner if it
        // has none.
        const auto first = index->bySubscriber.lower_bound({subscriber, 0});
        return first != index->bySubscriber.end() && first->first == subscriber;
    }
    return std::ranges::any_of(subscriptions.all, [&](const Subscription& subscription) {
        return subscription.subscriber == subscriber && !subscription.isGone;
    });
}

// Adds the subscription as a whole, or not at all when memory runs out: it has to be found when its subscriber goes.
void Append(QarSubscriptions& subscriptions, const Subscription& subscription)
{
    constexpr std::size_t usual = 3; // who hears of a parameter, hears of its value, its name and its end

    std::vector<Subscription>& all = subscriptions.all;
    std::unique_ptr<QarSubscriptions::Index>& index = subscriptions.index;
    // Room comes first, so that push_back below needs no memory and can't fail after the index has
    // the entry. A list that starts empty asks for room for 3, 6, 12, 24 and then 48 entries.
    if (all.size() == all.capacity()) all.reserve(std::max(usual, 2 * all.size()));
    // The 33rd entry brings the index. It is built aside and moved in when complete, so a lack of
    // memory on the way leaves the list without one, as before.
    if (!index && all.size() == few) {
        auto made = std::make_unique<QarSubscriptions::Index>();
        for (std::size_t place = 0; place < all.size(); ++place)
            if (!all[place].isGone) made->Add(all[place], place);
        index = std::move(made);
    }
    if (index) index->Add(subscription, all.size());
    all.push_back(subscription);
}

void End(QarSubscriptions& subscriptions, Subscription& subscription)
{
    // The entry keeps its place, so that walks and the places in the index stay valid. Callers
    // compact afterwards, or leave it to the walk that is going on.
    subscription.isGone = true;
    ++subscriptions.gone;
    if (subscriptions.index) subscriptions.index->Remove(subscription);
}

void Compact(QarSubscriptions& subscriptions)
{
    auto& [gone, calls, sentGroup, first, index, all] = subscriptions;
    // Cleans up only when more than half are gone: of 8 entries, 4 ended ones stay and the fifth
    // starts it. During a walk nothing may be erased, since that would move entries under it.
    if (!gone || calls || gone * 2 <= static_cast<int>(all.size())) return;
    std::erase_if(all, [](const Subscription& subscription) { return subscription.isGone; });
    gone = 0;
    sentGroup = -1;
    // The limit is half of that for building, so a list that wavers around 32 entries doesn't make
    // and drop its index again and again.
    if (all.size() <= few / 2) index.reset();
    // Erasing has moved the entries, so an index that is kept must learn their new places.
    if (index) index->SetPlaces(all);
}

// The publishers to which one subscriber listens.
class Publishers
{
  public:
    explicit Publishers(const QarBaseUnknown* subscriber) : subscriber_(subscriber) {}

    void Add(QarBaseUnknown& publisher, QarSubscriptions& subscriptions)
    {
        // Must come before the new entry. Its subscription isn't appended yet, so MakeRoom would
        // take the new publisher for one that is no longer listened to and drop it.
        if (all_.size() == all_.capacity()) MakeRoom();
        all_.push_back({QarBaseUnknown_var(&publisher), &subscriptions});
    }
    template <class Visitor>
    void ForEach(const Visitor& visit) const
    {
        for (const Publisher& publisher : all_) visit(*publisher.subscriptions);
    }

  private:
    struct Publisher {
        QarBaseUnknown_WR component; // keeps the subscriptions, which are none once it is gone
        QarSubscriptions* subscriptions;
    };

    // Drops publishers to which the subscriber no longer listens, and those that are in the list twice.
    void MakeRoom()
    {
        constexpr std::size_t usual = 3; // an input, an output and the switch of a formula

        // A publisher gets in twice when its last subscription by this subscriber ends and a new
        // one follows. Sorting by address puts such entries side by side, where unique finds them.
        std::ranges::sort(all_, {}, &Publisher::subscriptions);
        const auto [end, last] = std::ranges::unique(all_, {}, &Publisher::subscriptions);
        all_.erase(end, last);
        std::erase_if(all_, [&](const Publisher& other) { return !HasAnyBy(subscriber_, *other.subscriptions); });
        all_.reserve(std::max(usual, 2 * all_.size()));
    }

    const QarBaseUnknown* subscriber_;
    std::vector<Publisher> all_;
};

struct SameKind {
    static auto Parts(const Kind& kind)
    {
        // Compares the method by its bytes, as whole words: two function pointers, two words for
        // the kept pointer and the flag, five in all on a 64-bit platform. Padding in
        // QarEventMethod would bring in chance bytes and make equal kinds differ.
        const auto method =
            std::bit_cast<std::array<std::uintptr_t, sizeof(QarEventMethod) / sizeof(void*)>>(kind.method);
        return std::tuple(kind.event, kind.tag, method);
    }
    bool operator()(const Kind& a, const Kind& b) const { return Parts(a) == Parts(b); }
};

struct HashOfKind {
    std::size_t operator()(const Kind& kind) const
    {
        const auto [event, tag, method] = SameKind::Parts(kind);
        std::size_t hash = event + 31 * tag;
        for (const std::uintptr_t part : method) hash = 31 * hash + part;
        return hash;
    }
};

// Each publisher keeps its subscriptions. This only tells the publishers of each subscriber, so nothing has to be
// removed here when one of them goes.
struct Table {
    // Subscriptions point to these elements. The set doesn't move them when it grows, and none may
    // be removed while a subscription uses it.
    std::unordered_set<Kind, HashOfKind, SameKind> kinds;
    std::unordered_map<const QarBaseUnknown*, Publishers> bySubscriber;
    // One sequence for all publishers. It keeps each list sorted, and a single number tells what
    // was there when an event was sent.
    int lastId = 0;

    static Table& Get()
    {
        static auto* table = new Table; // objects in static storage still unsubscribe after `main`
        return *table;
    }
};

// Lives during a walk through the subscriptions: ended ones are removed only when no walk goes on.
class Calling
{
  public:
    explicit Calling(QarSubscriptions& subscriptions) : subscriptions_(subscriptions) { ++subscriptions_.calls; }
    Calling(const Calling&) = delete;
    ~Calling()
    {
        // A callback may send another event of the same publisher, so walks can be nested; only
        // the end of the outermost one cleans up.
        if (--subscriptions_.calls) return;
        Compact(subscriptions_);
        if (subscriptions_.index) subscriptions_.index->DropGone(subscriptions_.all);
    }

  private:
    QarSubscriptions& subscriptions_;
};

// With a copy, since the callback may remove the subscription and drop the last handle on the subscriber.
void Call(const Subscription subscription, QarBaseUnknown* publisher, const char* event, QarNotification* notification)
{
    const QarBaseUnknown_var held = subscription.subscriber;
    const Kind& kind = *subscription.kind;
    const auto call = [&] {
        kind.method(subscription.target, event, publisher, notification, subscription.data, subscription.id);
    };
    kind.method.IsListener() ? QarCallListener(call) : call();
}

// An event on its way to those who had subscribed when it was sent.
struct Sent {
    QarBaseUnknown_var publisher;
    QarSubscriptions* subscriptions; // of the publisher
    int last;                        // what is added meanwhile waits for the next dispatch

    template <class Test>
    void Call(const QarEventId& event, QarNotification* notification, const Test& isCalled) const
    {
        const Calling calling(*subscriptions);
        QarTellAll told;
        subscriptions->ForEachTo(event, [&](const Subscription& next) {
            // Ids ascend, so the first above the limit means that the rest are newer too: with
            // last at 40, a subscription 41 made by a callback isn't called. The publisher is
            // asked before each call, since the callback before may have changed the answer.
            if (next.id > last || publisher->IsNull()) return false;
            if (isCalled(next)) told.Tell([&] { ::Call(next, publisher, event.GetName(), notification); });
            return true;
        });
        told.Raise();
    }
};

bool IsListener(const Subscription& subscription) { return subscription.kind->method.IsListener(); }

// One that outlives the dispatch. Null for kinds that only features of other libraries send while they are taken back.
QarVar<QarNotification> Copy(const QarNotification* notification)
{
    // Only these two types are copied. For others the result is null, and CallSubscribers then
    // calls everybody at once.
    if (const auto* change = QarCast<QarParmNotification>(notification))
        return QarMake<QarParmNotification>(change->GetObject(), change->EffectiveChange());
    if (const auto* display = QarCast<QarModifNotification>(notification))
        return QarMake<QarModifNotification>(display->GetObject());
    return NULL_var;
}
} // namespace

// Ends those subscriptions to a publisher that pass the test.
template <class Test>
void QarEventTable::Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, int firstId, int lastId,
                           const Test& test)
{
    QarSubscriptions& subscriptions = const_cast<QarBaseUnknown*>(publisher)->Subscriptions();
    ForEachBy(subscriber, subscriptions, firstId, lastId, [&](Subscription& subscription) {
        if (test(subscription)) End(subscriptions, subscription);
    });
    // Only after the visit, because this may move the entries that ForEachBy goes through.
    Compact(subscriptions);
}

int QarEventTable::Add(QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                       const QarEventMethod& method, void* data, std::uint64_t tag)
{
    if (!publisher || !event) return 0;
    Table& table = Table::Get();
    const QarEventId eventId(event);
    // Subscriptions made through different parts of an object meet in the list of its main object.
    QarBaseUnknown* object = publisher->main_;
    QarSubscriptions& subscriptions = object->Subscriptions();
    // The publisher is noted before the subscription exists. If memory runs out in between, an
    // entry without subscriptions remains, which MakeRoom drops later. A first subscription can't
    // have a forerunner, so only the other branch looks for one to replace.
    if (subscriber && !HasAnyBy(subscriber, subscriptions))
        table.bySubscriber.try_emplace(subscriber, subscriber).first->second.Add(*object, subscriptions);
    else if (tag)
        Remove(subscriber, object, 0, AnyId, [&](const Subscription& subscription) {
            // A tagged subscription replaces the one with the same event and tag, so repeating the
            // call doesn't make the subscriber hear twice.
            return subscription.kind->event == eventId.Number() && subscription.kind->tag == tag;
        });
    const Kind& kind = *table.kinds.insert({eventId.Number(), tag, method}).first;
    // If the subscriber isn't of the method's class, the target is null: the subscription is still
    // made, but its calls do nothing. A failed Append only leaves a gap in the ids.
    Append(subscriptions, {++table.lastId, false, &kind, subscriber, method.FindTarget(subscriber), data});
    if (!object->heard_) QarZebValuePlaces::Change(); // nobody may write its value in silence from now on
    // One bit for each group: event number 37 is in group 5 (37 % 16) and sets 32. Ending a single
    // subscription doesn't clear the bit, since others may share the group.
    object->heard_ |= 1 << eventId.Group();
    if (subscriber) subscriber->listening_ = true;
    return table.lastId;
}

void QarEventTable::Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                           const void* data, int id)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    const std::uint64_t number = event ? QarEventId(event).Number() : 0;
    // A null event, null data or an id of 0 leaves that condition out. Id 7 searches from 7 to 7,
    // id 0 from 0 to AnyId.
    Remove(subscriber, publisher->Identity(), id, id ? id : AnyId, [&](const Subscription& subscription) {
        return (!event || subscription.kind->event == number) && (!data || subscription.data == data);
    });
}

int QarEventTable::AddTagged(QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                             const QarEventMethod& method, const char* tag, void* data)
{
    const IID id(tag);
    void* interface = nullptr;
    // The part found for the tag becomes the subscriber, not the component itself. Without such a
    // part nothing is subscribed and the result is 0.
    QarBaseUnknown* part = component->FindPart(id, interface);
    return part ? Add(part, publisher, event, method, data, id.Number()) : 0;
}

void QarEventTable::RemoveTagged(const QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                                 const char* tag, const void* data)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    const std::uint64_t number = event ? QarEventId(event).Number() : 0, tagNumber = tag ? IID(tag).Number() : 0;
    const auto ends = [&](const Subscription& subscription) {
        // A tagged subscription needs the same tag. An untagged one ends only if the caller names
        // an event, so a call without event and data ends just what has this tag.
        const bool hasTag = subscription.kind->tag ? subscription.kind->tag == tagNumber : event != nullptr;
        return hasTag && (!event || subscription.kind->event == number) && (!data || subscription.data == data);
    };
    for (const QarBaseUnknown* part : component->ListeningParts()) Remove(part, publisher->Identity(), 0, AnyId, ends);
}

bool QarEventTable::HasSubscribers(const QarBaseUnknown* publisher, const QarEventId& event)
{
    bool isAny = false;
    publisher->main_->Subscriptions().ForEachTo(event, [&](const Subscription&) {
        isAny = true;
        return false;
    });
    return isAny;
}

void QarEventTable::CallSubscribers(QarBaseUnknown* publisher, const QarEventId& event, QarNotification* notification)
{
    if (silences_ || publisher->IsNull()) return;
    // The last id is fixed now and holds for the late calls too: a listener who subscribes before
    // they go out doesn't hear of this event.
    const Sent sent{publisher->main_, &publisher->main_->Subscriptions(), Table::Get().lastId};
    const QarVar<QarNotification> copy = QarLateEvents::AreHeld() ? Copy(notification) : NULL_var;
    // Without a copy nothing can wait, so all get the original now, even while events are held.
    if (!copy) return sent.Call(event, notification, [](const Subscription&) { return true; });

    sent.Call(event, notification, std::not_fn(&IsListener));
    // The caller's notification and event name may be gone by then, hence the copies of both. The
    // handle in sent holds the publisher until the call.
    QarLateEvents::Add(
        [sent, event = std::string(event.GetName()), copy] { sent.Call(event.c_str(), copy, &IsListener); });
}

void QarEventTable::EndSubscriptionsBy(QarBaseUnknown* subscriber)
{
    subscriber->listening_ = false;
    const auto known = Table::Get().bySubscriber.extract(subscriber);
    if (known.empty()) return;
    // A publisher may be listed twice; the second visit then finds nothing left to end.
    known.mapped().ForEach([&](QarSubscriptions& subscriptions) {
        ForEachBy(subscriber, subscriptions, 0, AnyId, [&](Subscription& each) { End(subscriptions, each); });
        Compact(subscriptions);
    });
}

void QarEventTable::EndSubscriptionsOn(QarBaseUnknown* publisher)
{
    publisher->heard_ = 0;
    QarSubscriptions& subscriptions = publisher->Subscriptions();
    // With no walk going on, the whole content goes at once. Otherwise the entries must stay where
    // they are, so they are marked and the last Calling removes them.
    if (!subscriptions.calls) {
        subscriptions = {};
        return;
    }
    for (Subscription& subscription : subscriptions.all)
        if (!subscription.isGone) End(subscriptions, subscription);
}

void QarEventTable::EndSubscriptionsByFeatures(QarBaseUnknown* publisher)
{
    const auto stays = [](const Subscription& each) {
        // Subscriptions without a subscriber, such as those of plain functions, stay as well.
        return !each.isGone && !(each.subscriber && each.subscriber->main_->IsFeature());
    };
    QarSubscriptions& subscriptions = publisher->Subscriptions();
    // If nobody else is left, this way also resets the publisher's event groups, which must stay
    // while others listen.
    if (std::ranges::none_of(subscriptions.all, stays)) return EndSubscriptionsOn(publisher);
    for (Subscription& each : subscriptions.all)
        if (!each.isGone && !stays(each)) End(subscriptions, each);
    Compact(subscriptions);
}
