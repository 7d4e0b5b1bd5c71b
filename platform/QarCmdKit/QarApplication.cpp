/*
 * Keeps the callbacks of commands and runs them at idle moments or when their time has come. Time
 * here is a counter that moves only in Advance, not a clock. A subscription stays until it is
 * removed, while a timeout is dropped as it runs.
 */
#include "QarApplication.h"

#include "QarZebValueServices.h"

#include <algorithm>

void QarApplication::Subscribe(int kind, QarCommand* command, void* data, QarApplicationCallback callback)
{
    subscriptions_.push_back({command, kind, data, callback, ++lastId_});
}

void QarApplication::RemoveSubscribe(int kind, QarCommand* command, void* data)
{
    std::erase_if(subscriptions_, [&](const Callback& each) {
        // Null data matches whatever data was given, so it removes all subscriptions of that kind
        // and command.
        return each.kind == kind && each.command == command && (!data || each.data == data);
    });
}

void QarApplication::AddTimeOut(int milliseconds, QarCommand* command, void* data, QarApplicationCallback callback)
{
    // The duration takes the place of the kind, and RemoveTimeOut finds the entry by it.
    timeOuts_.push_back({command, milliseconds, data, callback, ++lastId_, now_ + milliseconds});
}

void QarApplication::RemoveTimeOut(int milliseconds, QarCommand* command)
{
    std::erase_if(timeOuts_,
                  [&](const Callback& each) { return each.kind == milliseconds && each.command == command; });
}

void QarApplication::Forget(const QarCommand* command)
{
    const auto isIts = [&](const Callback& each) { return each.command == command; };
    std::erase_if(subscriptions_, isIts);
    std::erase_if(timeOuts_, isIts);
}

// A callback may add others, which wait for the next moment, and remove any.
void QarApplication::Idle()
{
    const std::vector<Callback> present = subscriptions_;
    for (const Callback& each : present) {
        // Looked up by id just before the call, because an earlier callback may have removed it.
        // An equal subscription added meanwhile has another id and isn't mistaken for it.
        const bool isThere = std::ranges::find(subscriptions_, each.id, &Callback::id) != subscriptions_.end();
        if (isThere && each.kind == IdleMoment) each.call(each.command, each.kind, each.data);
    }
    QarZebValueServices::ShowDelayedMessages();
}

void QarApplication::Advance(int milliseconds)
{
    const long long end = now_ + milliseconds;
    while (true) {
        const auto next = std::ranges::min_element(timeOuts_, {}, &Callback::due);
        if (next == timeOuts_.end() || next->due > end) break;
        const Callback due = *next;
        // Copied and erased before the call, since the callback may change the list.
        timeOuts_.erase(next);
        // Set first, so that timeouts added by the callback count from this moment. From 100,
        // Advance(50) runs one due at 120; if that adds one of 20, it runs at 140, too.
        now_ = due.due;
        due.call(due.command, due.kind, due.data);
    }
    now_ = end;
}

int QarGetExitCode(QarApplication* application)
{
    if (!application) application = QarApplication::MainApplication();
    return application ? application->exitCode_ : -1;
}
