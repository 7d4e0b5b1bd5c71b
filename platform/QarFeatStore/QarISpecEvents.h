#pragma once

#include "QarEventMethod.h"
#include "QarKnowledgeInterfaces.h"

// The events of a feature, which its callback manager dispatches. Answered by every feature.
class QarISpecEvents : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarISpecEvents)

    // The deletion, and a change of what is shown (QarModifNotification).
    virtual const char* GetDeleteNotification() const = 0;
    virtual const char* GetModifyNotification() const = 0;

    // Asked of the subscriber. The publisher is another feature or a parameter; the method runs on this feature's
    // implementation of the interface that the tag names. One subscription for each subscriber, publisher, event and
    // tag.
    virtual int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                const char* tag, void* data) = 0;
    // There may be none. Also drops subscriptions made with AddCallback.
    virtual int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                      void* data = nullptr) = 0;
    virtual int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag) = 0;

    // On this feature as publisher. Number 0: all of the subscriber.
    virtual int AddCallback(QarBaseUnknown* subscriber, const char* event, QarEventMethod method, void* data) = 0;
    virtual void RemoveCallback(QarBaseUnknown* subscriber, int id) = 0;
};
