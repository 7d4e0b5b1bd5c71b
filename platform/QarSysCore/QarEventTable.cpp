#include "QarEventTable.h"

#include "QarTextHash.h"

#include <limits>
#include <map>
#include <string>
#include <tuple>
#include <unordered_map>
#include <unordered_set>

namespace
{
using Name = const std::string*; // of an event or a tag; each text stands in the table once

struct Subscription {
    QarBaseUnknown* subscriber;
    void* target;
    QarEventMethod method;
    void* data;
    Name tag;
};
using Subscriptions = std::map<int, Subscription>; // by number, which is their order

// Everything is found by publisher and event, or by subscriber and publisher: nothing searches all subscriptions of one
// of them.
struct Table {
    std::unordered_set<std::string, QarTextHash, std::equal_to<>> names;
    std::unordered_map<const QarBaseUnknown*, std::map<Name, Subscriptions>> byPublisher;
    using SubscriberKey = std::tuple<const QarBaseUnknown*, const QarBaseUnknown*, int>; // then publisher and number
    std::map<SubscriberKey, Name> bySubscriber;
    int lastId = 0;
    unsigned removals = 0; // tells a dispatch under way that its place may be gone

    static Table& Get()
    {
        static auto* table = new Table; // objects in static storage still unsubscribe after `main`
        return *table;
    }

    Name Find(const char* text) const
    {
        const auto found = names.find(std::string_view(text));
        return found == names.end() ? nullptr : &*found;
    }

    Subscriptions* Find(const QarBaseUnknown* publisher, Name event)
    {
        const auto events = byPublisher.find(publisher);
        if (events == byPublisher.end()) return nullptr;
        const auto found = events->second.find(event);
        return found == events->second.end() ? nullptr : &found->second;
    }

    // Ends those subscriptions to a publisher that pass the test.
    template <class Test>
    void Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, int firstId, int lastId, Test test)
    {
        auto entry = bySubscriber.lower_bound({subscriber, publisher, firstId});
        const auto end = bySubscriber.upper_bound({subscriber, publisher, lastId});
        while (entry != end) {
            const int id = std::get<int>(entry->first);
            const Name event = entry->second;
            if (test(event, Find(publisher, event)->at(id))) {
                RemoveFromPublisher(publisher, event, id);
                entry = bySubscriber.erase(entry);
            } else {
                ++entry;
            }
        }
    }

    void RemoveFromPublisher(const QarBaseUnknown* publisher, Name event, int id)
    {
        const auto events = byPublisher.find(publisher);
        const auto subscriptions = events->second.find(event);
        subscriptions->second.erase(id);
        if (subscriptions->second.empty()) events->second.erase(subscriptions);
        if (events->second.empty()) byPublisher.erase(events);
        ++removals;
    }
};

constexpr int AnyId = std::numeric_limits<int>::max();

// With a copy, since the callback may remove the subscription and drop the last handle on the subscriber.
void Call(const Subscription subscription, const std::string& event, QarBaseUnknown* publisher,
          QarNotification* notification, int id)
{
    const QarBaseUnknown_var held = subscription.subscriber;
    subscription.method(subscription.target, event.c_str(), publisher, notification, subscription.data, id);
}
} // namespace

int QarEventTable::Add(QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                       const QarEventMethod& method, void* data, const char* tag)
{
    if (!publisher || !event) return 0;
    Table& table = Table::Get();
    const Name name = &*table.names.emplace(event).first;
    const Name tagName = tag ? &*table.names.emplace(tag).first : nullptr;
    QarBaseUnknown* object = publisher->main_;
    const int id = ++table.lastId;
    table.byPublisher[object][name].emplace(
        id, Subscription{subscriber, method.FindTarget(subscriber), method, data, tagName});
    table.bySubscriber.emplace(Table::SubscriberKey(subscriber, object, id), name);
    object->listenedTo_ = true;
    if (subscriber) subscriber->listening_ = true;
    return id;
}

void QarEventTable::Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                           const void* data, int id)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    Table& table = Table::Get();
    const Name name = event ? table.Find(event) : nullptr;
    if (event && !name) return;
    table.Remove(subscriber, publisher->Identity(), id, id ? id : AnyId,
                 [&](Name subscribed, const Subscription& subscription) {
                     return (!name || subscribed == name) && (!data || subscription.data == data);
                 });
}

int QarEventTable::AddTagged(QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                             const QarEventMethod& method, const char* tag, void* data)
{
    void* interface = nullptr;
    QarBaseUnknown* part = component->FindPart(IID(tag), interface);
    if (!part || !publisher || !event) return 0;
    Table& table = Table::Get();
    table.Remove(part, publisher->Identity(), 0, AnyId, [&](Name subscribed, const Subscription& subscription) {
        return subscription.tag && *subscribed == event && *subscription.tag == tag;
    });
    return Add(part, publisher, event, method, data, tag);
}

void QarEventTable::RemoveTagged(const QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                                 const char* tag, const void* data)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    const auto ends = [&](Name subscribed, const Subscription& subscription) {
        const bool hasTag = subscription.tag ? *subscription.tag == tag : event != nullptr;
        return hasTag && (!event || *subscribed == event) && (!data || subscription.data == data);
    };
    for (const QarBaseUnknown* part : component->ListeningParts())
        Table::Get().Remove(part, publisher->Identity(), 0, AnyId, ends);
}

void QarEventTable::CallSubscribers(QarBaseUnknown* publisher, const char* event, QarNotification* notification)
{
    Table& table = Table::Get();
    const Name name = table.Find(event);
    const QarBaseUnknown_var object = publisher->GetImpl(0);
    if (!name || !object) return;
    Subscriptions* subscriptions = table.Find(object, name);
    if (!subscriptions) return;

    const int last = table.lastId; // what is added meanwhile waits for the next dispatch
    for (auto next = subscriptions->begin(); next != subscriptions->end() && next->first <= last;) {
        const int id = next->first;
        const unsigned removals = table.removals;
        Call(next->second, *name, object, notification, id);
        if (table.removals == removals) {
            ++next;
        } else {
            subscriptions = table.Find(object, name);
            if (!subscriptions) return;
            next = subscriptions->upper_bound(id);
        }
    }
}

void QarEventTable::EndSubscriptionsBy(QarBaseUnknown* subscriber)
{
    subscriber->listening_ = false;
    Table& table = Table::Get();
    auto entry = table.bySubscriber.lower_bound({subscriber, nullptr, 0});
    while (entry != table.bySubscriber.end() && std::get<0>(entry->first) == subscriber) {
        const auto& [self, publisher, id] = entry->first;
        table.RemoveFromPublisher(publisher, entry->second, id);
        entry = table.bySubscriber.erase(entry);
    }
}

void QarEventTable::EndSubscriptionsOn(QarBaseUnknown* publisher)
{
    publisher->listenedTo_ = false;
    Table& table = Table::Get();
    const auto events = table.byPublisher.find(publisher);
    if (events == table.byPublisher.end()) return;
    for (const auto& [event, subscriptions] : events->second)
        for (const auto& [id, subscription] : subscriptions)
            table.bySubscriber.erase({subscription.subscriber, publisher, id});
    table.byPublisher.erase(events);
    ++table.removals;
}
