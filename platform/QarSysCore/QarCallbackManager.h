#pragma once

#include "QarEventTable.h"
#include "QarNotification.h"

// Subscriptions by any object, or by none for a plain function. `publisher` may be any handle, interface or
// implementation of the object, or its callback manager. Removing what is not there is harmless.
//
// Neither subscriber nor publisher is held, and the subscription ends with either. One to a deleted feature is there
// again when Undo or Redo brings that back, unless the subscriber is a feature, too. `data` is only handed on.
inline int AddCallback(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher, const char* event,
                       QarEventMethod method, void* data = nullptr)
{
    return QarEventTable::Add(subscriber, publisher, event, method, data);
}
// Number 0: all of this subscriber on this publisher.
inline void RemoveCallback(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher, int id)
{
    QarEventTable::Remove(subscriber, publisher, nullptr, nullptr, id);
}
// Null data: with any data.
inline void RemoveCallbacksOn(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher, const char* event,
                              void* data)
{
    QarEventTable::Remove(subscriber, publisher, event, data, 0);
}
inline void RemoveSubscriberCallbacks(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher)
{
    QarEventTable::Remove(subscriber, publisher, nullptr, nullptr, 0);
}

// Base of objects that subscribe for themselves.
class QarEventSubscriber : public virtual QarBaseUnknown
{
    QAR_CLASS(QarEventSubscriber, QarBaseUnknown)
  public:
    int AddCallback(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method, void* data = nullptr)
    {
        return ::AddCallback(this, publisher, event, method, data);
    }
    void RemoveCallback(const QarBaseUnknown_var& publisher, int id) { ::RemoveCallback(this, publisher, id); }
    void RemoveCallbacksOn(const QarBaseUnknown_var& publisher, const char* event, void* data)
    {
        ::RemoveCallbacksOn(this, publisher, event, data);
    }
    void RemoveSubscriberCallbacks(const QarBaseUnknown_var& publisher)
    {
        ::RemoveSubscriberCallbacks(this, publisher);
    }
};

// Publishes the events of the object whose GetCallbackManager gave it, or its own.
class QarCallbackManager : public QarEventSubscriber
{
    QAR_CLASS(QarCallbackManager, QarEventSubscriber)
  public:
    using QarEventSubscriber::AddCallback;
    using QarEventSubscriber::RemoveCallback;
    using QarEventSubscriber::RemoveCallbacksOn;
    using QarEventSubscriber::RemoveSubscriberCallbacks;

    int AddCallback(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher, const char* event,
                    QarEventMethod method, void* data = nullptr)
    {
        return ::AddCallback(subscriber, publisher, event, method, data);
    }
    void RemoveCallback(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher, int id)
    {
        ::RemoveCallback(subscriber, publisher, id);
    }
    void RemoveCallbacksOn(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher, const char* event,
                           void* data)
    {
        ::RemoveCallbacksOn(subscriber, publisher, event, data);
    }
    void RemoveSubscriberCallbacks(QarBaseUnknown* subscriber, const QarBaseUnknown_var& publisher)
    {
        ::RemoveSubscriberCallbacks(subscriber, publisher);
    }

    // Without publisher: the events of the manager's own object.
    void DispatchCallbacks(const char* event, QarNotification* notification = nullptr,
                           const QarBaseUnknown_var& publisher = NULL_var)
    {
        QarEventTable::Dispatch(publisher ? static_cast<QarBaseUnknown*>(publisher) : this, event, notification);
    }
    // The event is the notification's class name.
    void DispatchCallbacks(QarNotification& notification, const QarBaseUnknown_var& publisher)
    {
        DispatchCallbacks(notification.IsA(), &notification, publisher);
    }
};
