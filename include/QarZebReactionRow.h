#pragma once

#include "QarBaseUnknown.h"
#include "QarZebNumberSet.h"
#include "QarZebSetting.h"

#include <functional>
#include <optional>

class QarZebRelation;

// When reactions run. Those to changed values wait in one row until the change has been told to everybody and all
// relations have followed it; then they run one after the other, so that chains of any length need no recursion. All
// others run at once.
//
// What follows from the run of a reaction, also through relations and other reactions, never starts that one again.
class QarZebReactionRow
{
  public:
    // Lets the reaction wait, unless it waits for that parameter already.
    static void Add(const QarBaseUnknown_var& reaction, const QarBaseUnknown_var& parameter);
    // Until none waits. Called whenever no relation waits any more. While a reaction runs, the others go on waiting.
    static void Run()
    {
        if (isAnyInvolved_ && !isAnyRunning_) [[unlikely]]
            RunAll();
    }

    // False when it may not run now; else what `run` answers.
    static bool RunAtOnce(const QarBaseUnknown_var& reaction, const std::function<bool()>& run);

    // Called when a relation begins to wait for its turn, or would if it didn't wait already.
    static void NoteWaiting(const QarZebRelation& relation)
    {
        if (isAnyInvolved_) [[unlikely]]
            KeepCauses(relation);
    }
    // Lives during the turn of a relation: the reactions that have made it wait are the causes of all that it changes.
    class Turn
    {
      public:
        explicit Turn(const QarZebRelation& relation)
        {
            if (isAnyInvolved_) [[unlikely]]
                causes_.emplace(causesNow_, TakeCauses(relation));
        }

      private:
        std::optional<QarZebSetting<QarZebNumberSet>> causes_;
    };

  private:
    // False while a document is restored, and for a reaction from whose run the present event follows.
    static bool MayStart(const QarBaseUnknown_var& reaction);
    static void RunAll();
    static void KeepCauses(const QarZebRelation& relation);
    static QarZebNumberSet TakeCauses(const QarZebRelation& relation);

    // The reactions whose runs have led to what happens now, by their numbers in the row.
    static inline QarZebNumberSet causesNow_;
    static inline bool isAnyInvolved_ = false; // in what happens now
    static inline bool isAnyRunning_ = false;
};
