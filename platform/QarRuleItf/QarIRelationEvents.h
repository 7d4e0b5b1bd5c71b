/*
 * Lets listeners subscribe to a relation and gives the names of its change, evaluation and
 * deletion events, which serve as the event argument of a subscription.
 */
#pragma once

#include "QarEventMethod.h"
#include "QarKnowledgeInterfaces.h"

// The events of a relation. They come with a QarParmNotification about it.
class QarIRelationEvents : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIRelationEvents)

    // As in QarISpecEvents.
    virtual int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                const char* tag, void* data) = 0;
    virtual int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                      void* data = nullptr) = 0;
    // Takes no event name, so it isn't limited to one event as RemoveSubscriptionsOn is.
    virtual int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag) = 0;

    virtual const char* GetChangeVisuNotification() const = 0;
    // The one event that callers can send through this interface; evaluation and deletion offer
    // only their names.
    virtual void SendChangeVisuNotification() = 0;
    virtual const char* GetEvaluateNotification() const = 0;
    virtual const char* GetDeleteNotification() const = 0;
};
