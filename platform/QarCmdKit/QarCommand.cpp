/*
 * The sender keeps the list of receivers and their methods, and sending a notification calls those
 * that asked for it, in the order in which they were added.
 */
#include "QarCommand.h"

#include "QarApplication.h"

QarCommand::~QarCommand()
{
    // In batch there is no application, hence nothing to forget.
    if (QarApplication* application = QarApplication::MainApplication()) application->Forget(this);
}

void QarCommand::AddAnalyseNotificationCB(QarCommand* sender, QarNotification* notification, Method method, void* data)
{
    sender->callbacks_.push_back({QarBaseUnknown_var(this), notification, method, data});
}

void QarCommand::SendNotification(QarNotification* notification)
{
    const QarVar<QarCommand> held = this; // a callback may end it, or add others
    const std::vector<Callback> callbacks = callbacks_;
    for (const Callback& callback : callbacks) {
        if (callback.notification != notification) continue;
        // A receiver is held weakly: one that has ended meanwhile gives null here and is passed
        // over.
        const QarVar<QarCommand> receiver = QarCast<QarCommand>(callback.receiver.GetComponent());
        if (receiver) (receiver->*callback.method)(this, notification, callback.data);
    }
}
