#pragma once

#include "QarCommand.h"
#include "QarNewest.h"

#include <vector>

// `kind`: that of the subscription, or the delay of the time-out. The data are whatever the subscriber gave.
using QarApplicationCallback = void (*)(QarCommand* command, int kind, void* data);

// The application of an interactive session. A process without one runs in batch. Whoever drives it calls Idle and
// Advance; everything runs on that thread.
class QarApplication : public QarCommand, public QarNewest<QarApplication>
{
    QAR_CLASS(QarApplication, QarCommand)
  public:
    static constexpr int IdleMoment = 2;

    // Null in batch.
    static QarApplication* MainApplication() { return Newest(); }

    // Called at each moment of that kind until it is removed. A command that ends takes its callbacks with it.
    void Subscribe(int kind, QarCommand* command, void* data, QarApplicationCallback callback);
    // Null data: with any data. Removing what isn't there is harmless.
    void RemoveSubscribe(int kind, QarCommand* command, void* data = nullptr);
    // Called once.
    void AddTimeOut(int milliseconds, QarCommand* command, void* data, QarApplicationCallback callback);
    // Removes all time-outs of the command with that delay.
    void RemoveTimeOut(int milliseconds, QarCommand* command);

    // One idle moment. Shows the messages that wait for it.
    void Idle();
    // Lets that time pass: the time-outs that fall due are called in order, also those that are added meanwhile.
    void Advance(int milliseconds);

    // The application is about to end with that code.
    void SetExitCode(int code) { exitCode_ = code; }

  private:
    friend class QarCommand;
    friend int QarGetExitCode(QarApplication* application);

    struct Callback {
        QarCommand* command;
        int kind;
        void* data;
        QarApplicationCallback call;
        int id;
        long long due = 0;
    };

    void Forget(const QarCommand* command);

    std::vector<Callback> subscriptions_, timeOuts_;
    long long now_ = 0;
    int lastId_ = 0;
    int exitCode_ = -1;
};

// -1 while none is set. Null: of the main application.
int QarGetExitCode(QarApplication* application);
