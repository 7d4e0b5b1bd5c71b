#pragma once

#include "QarEventId.h"
#include "QarEventMethod.h"

// All subscriptions of the process. A publisher is a component, a subscriber one part of a component. Events are called
// at once, in order of subscription; callbacks may subscribe, unsubscribe and dispatch again.
class QarEventTable
{
  public:
    // The subscription's number, unique in the process; 0 without publisher.
    static int Add(QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                   const QarEventMethod& method, void* data)
    {
        return Add(subscriber, publisher, event, method, data, 0);
    }
    // Null event, null data and number 0 stand for any.
    static void Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                       const void* data, int id);

    // The same by tag, for QarISpecEvents and QarIParmEvents. The tag names an interface: the method runs on that part
    // of the component which answers it. There is one subscription for each component, publisher, event and tag; the
    // next one takes its place.
    static int AddTagged(QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                         const QarEventMethod& method, const char* tag, void* data);
    // With an event, the component's subscriptions without tag end, too. Null event and null data stand for any.
    static void RemoveTagged(const QarBaseUnknown* component, const QarBaseUnknown* publisher, const char* event,
                             const char* tag, const void* data);

    // Whether a dispatch would call anybody.
    static bool IsHeard(const QarBaseUnknown* publisher, const char* event)
    {
        return publisher->WasListenedTo() && HasSubscribers(publisher, event);
    }
    static void Dispatch(QarBaseUnknown* publisher, const char* event, QarNotification* notification)
    {
        if (publisher && publisher->WasListenedTo()) CallSubscribers(publisher, event, notification);
    }
    // For events that are sent often: a notification which is only made when somebody may hear of it.
    template <class Notification, class... Arguments>
    static void Tell(QarBaseUnknown* publisher, const QarEventId& event, const Arguments&... arguments)
    {
        if (!(publisher->main_->heard_ >> event.Group() & 1)) return;
        Notification notification(arguments...);
        CallSubscribers(publisher, event, &notification);
    }
    // Lives while nobody hears of anything, nor later.
    class Silence
    {
      public:
        Silence() { ++silences_; }
        Silence(const Silence&) = delete;
        ~Silence() { --silences_; }
    };

    // Ends the subscriptions by and on an object that is gone for good.
    static void Forget(QarBaseUnknown* object)
    {
        if (object->listening_) EndSubscriptionsBy(object);
        if (object->heard_) EndSubscriptionsOn(object);
    }
    // The same for one that may come back. Subscribers that are no features will hear of it again.
    static void Leave(QarBaseUnknown* object)
    {
        if (object->listening_) EndSubscriptionsBy(object);
        if (object->heard_) EndSubscriptionsByFeatures(object);
    }

  private:
    template <class Test>
    static void Remove(const QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, int firstId, int lastId,
                       const Test& test);
    static int Add(QarBaseUnknown* subscriber, const QarBaseUnknown* publisher, const char* event,
                   const QarEventMethod& method, void* data, std::uint64_t tag);
    static bool HasSubscribers(const QarBaseUnknown* publisher, const QarEventId& event);
    static void CallSubscribers(QarBaseUnknown* publisher, const QarEventId& event, QarNotification* notification);
    static void EndSubscriptionsBy(QarBaseUnknown* subscriber);
    static void EndSubscriptionsOn(QarBaseUnknown* publisher);
    static void EndSubscriptionsByFeatures(QarBaseUnknown* publisher);

    static inline int silences_ = 0;
};
