#pragma once

#include "QarICallTrac2.h"
#include "QarListVal.h"

// The journal: what the user does, as calls of the automation objects from which a host can replay it. Nothing is
// recorded until it is switched on.
class QarIExecLogEnv
{
  public:
    // A new item, with one reference for the caller. Null while nothing is recorded.
    static QarICallTrac2* QueryActiveLog2();
    // At the end; the order is that of the replay.
    static void InsertLogItem(QarICallTrac2* item);

    static int IsLogActive() { return isOn_ && !pauses_; }
    // Hold the journal back, and let it go on; they nest. QarJournalPause does both.
    static void LogForbidden() { ++pauses_; }
    static void LogAuthorized() { --pauses_; }

    // Switching it on begins a new journal.
    static void SetActive(int on);
    // Each is a QarJournalItem, unless others inserted items of their own.
    static const QarListValQarBaseUnknown_var& GetItems();
    static void RemoveItems();

  private:
    static inline bool isOn_ = false;
    static inline int pauses_ = 0; // relations make one each time they are evaluated
};

// Holds the journal back while it lives.
class QarJournalPause
{
  public:
    QarJournalPause() { QarIExecLogEnv::LogForbidden(); }
    QarJournalPause(const QarJournalPause&) = delete;
    QarJournalPause& operator=(const QarJournalPause&) = delete;
    ~QarJournalPause() { QarIExecLogEnv::LogAuthorized(); }
};
