#pragma once

#include "QarBaseUnknown.h"
#include "QarZebSetting.h"

#include <functional>

// When reactions run. Those to changed values wait in one row until the change has been told to everybody and all
// relations have followed it; then they run one after the other, so that chains of any length need no recursion. All
// others run at once.
//
// What follows from the run of a reaction, also through relations and other reactions, never starts that one again.
class QarZebReactionRow
{
  public:
    // At the end, unless the reaction waits for that parameter already.
    static void Add(const QarBaseUnknown_var& reaction, const QarBaseUnknown_var& parameter);
    // Until none waits. Called whenever no relation waits any more. While a reaction runs, the others go on waiting.
    static void Run()
    {
        if (isAnyWaiting_ && !isAnyRunning_) [[unlikely]]
            RunAll();
    }

    // False when it may not run now; else what `run` answers.
    static bool RunAtOnce(const QarBaseUnknown_var& reaction, const std::function<bool()>& run);

    // Until it ends, no event starts a reaction: a document that is being loaded only becomes what it was.
    class Silence
    {
      public:
        Silence() : silent_(isSilent_, true) {}

      private:
        const QarZebSetting<bool> silent_;
    };

  private:
    // Not what led to this event itself.
    static bool MayStart(const QarBaseUnknown_var& reaction);
    static void RunAll();

    static inline bool isAnyWaiting_ = false;
    static inline bool isAnyRunning_ = false;
    static inline bool isSilent_ = false;
};
