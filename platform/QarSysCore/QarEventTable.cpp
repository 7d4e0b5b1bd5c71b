#include "QarEventTable.h"

#include <limits>
#include <map>
#include <set>
#include <string>
#include <tuple>
#include <unordered_set>

namespace
{
struct Subscription {
    QarBaseUnknown* subscriber;
    QarEventMethod method;
    void* data;
};

constexpr int Last = std::numeric_limits<int>::max();

// Both indexes are ordered, so that what belongs together stands together: nothing searches all subscriptions of a
// publisher or subscriber.
struct Table {
    using Event = const std::string*;
    using Key = std::tuple<const QarBaseUnknown*, Event, int>; // publisher, event, number

    std::unordered_set<std::string> events;
    std::map<Key, Subscription> subscriptions;
    std::map<std::tuple<const QarBaseUnknown*, const QarBaseUnknown*, int>, Event>
        bySubscriber; // then publisher, number
    int lastId = 0;

    static Table& Get()
    {
        static auto* table = new Table; // objects in static storage still unsubscribe after `main`
        return *table;
    }

    Event Find(const char* name) const
    {
        const auto found = events.find(name);
        return found == events.end() ? nullptr : &*found;
    }

    void Remove(std::map<Key, Subscription>::iterator subscription)
    {
        const auto& [publisher, event, id] = subscription->first;
        bySubscriber.erase({subscription->second.subscriber, publisher, id});
        subscriptions.erase(subscription);
    }
};
} // namespace

int QarEventTable::Add(QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                       const QarEventMethod& method, void* data)
{
    if (!publisher || !event) return 0;
    Table& table = Table::Get();
    const Table::Event name = &*table.events.emplace(event).first;
    const QarBaseUnknown* object = publisher->Identity();
    const int id = ++table.lastId;
    table.subscriptions.emplace(Table::Key(object, name, id), Subscription{subscriber, method, data});
    table.bySubscriber.emplace(std::tuple(subscriber, object, id), name);
    const_cast<QarBaseUnknown*>(object)->listenedTo_ = true;
    if (subscriber) subscriber->listening_ = true;
    return id;
}

void QarEventTable::Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                           const void* data, int id)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    Table& table = Table::Get();
    const Table::Event name = event ? table.Find(event) : nullptr;
    if (event && !name) return;
    const QarBaseUnknown* object = publisher->Identity();
    auto entry = table.bySubscriber.lower_bound({subscriber, object, id});
    const auto end = table.bySubscriber.upper_bound({subscriber, object, id ? id : Last});
    while (entry != end) {
        const auto subscription = table.subscriptions.find({object, entry->second, std::get<2>(entry->first)});
        ++entry;
        if (name && std::get<1>(subscription->first) != name) continue;
        if (data && subscription->second.data != data) continue;
        table.Remove(subscription);
    }
}

void QarEventTable::Dispatch(QarBaseUnknown* publisher, const char* event, QarNotification* notification)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    Table& table = Table::Get();
    const Table::Event name = table.Find(event);
    if (!name) return;
    const QarBaseUnknown_var object = publisher->GetImpl(0);
    if (!object) return;
    const int last = table.lastId; // what is added meanwhile waits for the next dispatch
    for (int id = 0;;) {
        const auto next = table.subscriptions.upper_bound({object, name, id});
        if (next == table.subscriptions.end()) return;
        const auto& [nextPublisher, nextEvent, nextId] = next->first;
        if (nextPublisher != object->Identity() || nextEvent != name || nextId > last) return;
        id = nextId;
        const Subscription subscription = next->second; // the callback may remove it
        const QarBaseUnknown_var held = subscription.subscriber;
        subscription.method(subscription.subscriber, name->c_str(), static_cast<QarBaseUnknown*>(object), notification,
                            subscription.data, id);
    }
}

void QarEventTable::Forget(QarBaseUnknown* object)
{
    Table& table = Table::Get();
    if (std::exchange(object->listenedTo_, false)) {
        auto first = table.subscriptions.lower_bound({object, nullptr, 0});
        while (first != table.subscriptions.end() && std::get<0>(first->first) == object) table.Remove(first++);
    }
    if (std::exchange(object->listening_, false)) {
        auto first = table.bySubscriber.lower_bound({object, nullptr, 0});
        while (first != table.bySubscriber.end() && std::get<0>(first->first) == object) {
            const auto& [subscriber, publisher, id] = first->first;
            table.subscriptions.erase({publisher, first->second, id});
            first = table.bySubscriber.erase(first);
        }
    }
}
