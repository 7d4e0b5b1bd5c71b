#pragma once

#include "QarEventMethod.h"
#include "QarKnowledgeInterfaces.h"

// The events of a parameter, which come with a QarParmNotification. Others than features hear them through AddCallback
// of QarCallbackManager.h.
class QarIParmEvents : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmEvents)

    // The method runs on the subscriber's implementation of the interface that the tag names. One subscription for each
    // subscriber, publisher, event and tag.
    virtual int AddSubscription(const QarBaseUnknown_var& publisher, const char* event, QarEventMethod method,
                                const char* tag, void* data) = 0;
    virtual int RemoveSubscriptionsOn(const QarBaseUnknown_var& publisher, const char* event, const char* tag,
                                      void* data = nullptr) = 0;
    virtual int RemoveInterfaceSubscriptions(const QarBaseUnknown_var& publisher, const char* tag) = 0;

    virtual const char* GetRenameNotification() const = 0;
    virtual const char* GetChangeValueNotification() const = 0;
    virtual const char* GetChangeVisuNotification() const = 0;
    // Sent while the parameter still answers its interfaces.
    virtual const char* GetDeleteNotification() const = 0;
    virtual void SendChangeVisuNotification() = 0;
    // 0 suspends the parameter's events, 1 resumes them. What was suspended is not sent later.
    virtual void DefineSendBehavior(int on) = 0;
    virtual void SendChangeValueNotification(QarZeb::Boolean effective) = 0;
};
