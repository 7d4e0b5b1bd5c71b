#pragma once

#include "QarNotification.h"
#include "QarSysWeakRef.h"
#include "QarUnicodeString.h"

#include <vector>

// Something that runs for the user: the application, a dialog. It sends notifications, such as that of a button.
class QarCommand : public virtual QarBaseUnknown
{
    QAR_CLASS(QarCommand, QarBaseUnknown)
  public:
    using Method = void (QarCommand::*)(QarCommand* sender, QarNotification* notification, void* data);

    // The father and the name only help whoever looks at a running session.
    explicit QarCommand(QarCommand* = nullptr, const QarUnicodeString& = {}) {}
    // Ends its time-outs and subscriptions.
    ~QarCommand() override;

    // Asked of the receiver, whose method runs when the sender sends the notification.
    void AddAnalyseNotificationCB(QarCommand* sender, QarNotification* notification, Method method, void* data);
    void SendNotification(QarNotification* notification);

  private:
    struct Callback {
        QarBaseUnknown_WR receiver;
        QarNotification* notification;
        Method method;
        void* data;
    };

    std::vector<Callback> callbacks_;
};

using QarCommandMethod = QarCommand::Method;
