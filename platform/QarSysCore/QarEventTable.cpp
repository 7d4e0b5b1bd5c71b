#include "QarEventTable.h"

#include "QarSubscriptions.h"
#include "QarTextHash.h"

#include <algorithm>
#include <limits>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>

namespace
{
using Name = QarSubscriptions::Name;
using Subscription = QarSubscriptions::Subscription;

// Subscriptions lie with their publisher, which calls them, and are found by their subscriber here: nothing searches
// all that belong to one of the two.
struct Table {
    std::unordered_set<std::string, QarTextHash, std::equal_to<>> names;
    std::unordered_map<const QarBaseUnknown*, std::set<std::pair<QarBaseUnknown*, int>>> bySubscriber; // with number
    int lastId = 0;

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
    Name Keep(const char* text)
    {
        const Name known = Find(text);
        return known ? known : &*names.emplace(text).first;
    }
};

constexpr int AnyId = std::numeric_limits<int>::max();

void Compact(QarSubscriptions& subscriptions)
{
    if (subscriptions.calls || subscriptions.gone * 2 <= static_cast<int>(subscriptions.all.size())) return;
    std::erase_if(subscriptions.all, [](const Subscription& subscription) { return subscription.isGone; });
    subscriptions.gone = 0;
}

// Around each walk through the subscriptions.
class Calling
{
  public:
    explicit Calling(QarSubscriptions& subscriptions) : subscriptions_(subscriptions) { ++subscriptions_.calls; }
    Calling(const Calling&) = delete;
    ~Calling()
    {
        --subscriptions_.calls;
        Compact(subscriptions_);
    }

  private:
    QarSubscriptions& subscriptions_;
};

// With a copy, since the callback may remove the subscription and drop the last handle on the subscriber.
void Call(const Subscription subscription, QarBaseUnknown* publisher, QarNotification* notification)
{
    const QarBaseUnknown_var held = subscription.subscriber;
    subscription.method(subscription.target, subscription.event->c_str(), publisher, notification, subscription.data,
                        subscription.id);
}
} // namespace

// Ends those subscriptions to a publisher that pass the test.
template <class Test>
void QarEventTable::Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, int firstId, int lastId,
                           const Test& test)
{
    const auto found = Table::Get().bySubscriber.find(subscriber);
    if (found == Table::Get().bySubscriber.end()) return;
    auto& known = found->second;
    auto* object = const_cast<QarBaseUnknown*>(publisher);
    auto entry = known.lower_bound({object, firstId});
    while (entry != known.end() && *entry <= std::pair(object, lastId)) {
        QarSubscriptions& subscriptions = object->Subscriptions();
        Subscription& subscription = *std::ranges::lower_bound(subscriptions.all, entry->second, {}, &Subscription::id);
        if (!test(subscription)) {
            ++entry;
            continue;
        }
        entry = known.erase(entry);
        subscription.isGone = true;
        ++subscriptions.gone;
        Compact(subscriptions);
    }
}

int QarEventTable::Add(QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                       const QarEventMethod& method, void* data, const char* tag)
{
    if (!publisher || !event) return 0;
    Table& table = Table::Get();
    const Name name = table.Keep(event), tagName = tag ? table.Keep(tag) : nullptr;
    QarBaseUnknown* object = publisher->main_;
    if (tagName && object->listenedTo_)
        Remove(subscriber, object, 0, AnyId, [&](const Subscription& subscription) {
            return subscription.event == name && subscription.tag == tagName;
        });
    constexpr std::size_t usual = 3; // who hears of a parameter, hears of its value, its name and its end
    const int id = ++table.lastId;
    std::vector<Subscription>& subscriptions = object->Subscriptions().all;
    if (subscriptions.empty()) subscriptions.reserve(usual);
    subscriptions.push_back({id, name, tagName, subscriber, method.FindTarget(subscriber), method, data});
    table.bySubscriber[subscriber].emplace(object, id);
    object->listenedTo_ = true;
    if (subscriber) subscriber->listening_ = true;
    return id;
}

void QarEventTable::Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                           const void* data, int id)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    const Name name = event ? Table::Get().Find(event) : nullptr;
    if (event && !name) return;
    Remove(subscriber, publisher->Identity(), id, id ? id : AnyId, [&](const Subscription& subscription) {
        return (!name || subscription.event == name) && (!data || subscription.data == data);
    });
}

int QarEventTable::AddTagged(QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                             const QarEventMethod& method, const char* tag, void* data)
{
    void* interface = nullptr;
    QarBaseUnknown* part = component->FindPart(IID(tag), interface);
    return part ? Add(part, publisher, event, method, data, tag) : 0;
}

void QarEventTable::RemoveTagged(const QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                                 const char* tag, const void* data)
{
    if (!publisher || !publisher->WasListenedTo()) return;
    const Name name = event ? Table::Get().Find(event) : nullptr, tagName = tag ? Table::Get().Find(tag) : nullptr;
    if (event && !name) return;
    const auto ends = [&](const Subscription& subscription) {
        const bool hasTag = subscription.tag ? subscription.tag == tagName : event != nullptr;
        return hasTag && (!name || subscription.event == name) && (!data || subscription.data == data);
    };
    for (const QarBaseUnknown* part : component->ListeningParts()) Remove(part, publisher->Identity(), 0, AnyId, ends);
}

void QarEventTable::CallSubscribers(QarBaseUnknown* publisher, const char* event, QarNotification* notification)
{
    const Table& table = Table::Get();
    const Name name = table.Find(event);
    const QarBaseUnknown_var object = publisher->GetImpl(0);
    if (!name || !object) return;
    QarSubscriptions& subscriptions = object->Subscriptions();
    const Calling calling(subscriptions);
    const int last = table.lastId; // what is added meanwhile waits for the next dispatch
    for (std::size_t i = 0; i < subscriptions.all.size(); ++i) {
        const Subscription& next = subscriptions.all[i];
        if (next.id > last) break;
        if (next.event == name && !next.isGone) Call(next, object, notification);
    }
}

void QarEventTable::EndSubscriptionsBy(QarBaseUnknown* subscriber)
{
    subscriber->listening_ = false;
    auto& bySubscriber = Table::Get().bySubscriber;
    for (const auto& known = bySubscriber[subscriber]; !known.empty();)
        Remove(subscriber, known.begin()->first, 0, AnyId, [](const Subscription&) { return true; });
    bySubscriber.erase(subscriber);
}

void QarEventTable::EndSubscriptionsOn(QarBaseUnknown* publisher)
{
    publisher->listenedTo_ = false;
    QarSubscriptions& subscriptions = publisher->Subscriptions();
    for (Subscription& subscription : subscriptions.all) {
        if (subscription.isGone) continue;
        Table::Get().bySubscriber[subscription.subscriber].erase({publisher, subscription.id});
        subscription.isGone = true;
        ++subscriptions.gone;
    }
    if (!subscriptions.calls) subscriptions = {};
}
