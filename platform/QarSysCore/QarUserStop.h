#pragma once

#include "QarError.h"

#include <atomic>

// The user wants what runs now to end. Whatever can take long asks here between its steps, where all is whole, and is
// left by an error. Some errors have to be caught on their way, as when a change ends: so the wish holds, and all that
// begins next ends as well, until whoever carries out the user's commands takes it back.
class QarUserStop
{
  public:
    // Called when the user wants it, also from a signal handler. False when nothing has ended since the last call.
    static bool Ask() { return state_.exchange(Asked) != Asked; }
    // The error that tells what has ended first. Null when nothing has.
    static QarVar<QarError> TakeBack();

    // Whether the user wants what runs now to end.
    static bool IsWanted() { return state_.load(std::memory_order_relaxed) != None; }
    // Whether something has ended because of that wish since it was last taken back.
    static bool HasStopped() { return !!Error(); }
    // Called between steps: raises the error if the user wants an end. `next` is what is about to begin, if it isn't
    // the text that runs.
    static void Obey(const QarBaseUnknown* next = nullptr)
    {
        if (IsWanted()) [[unlikely]]
            End(next);
    }

    // What the engine hands over when it loads: makes the error. Without it, nothing ends.
    static void SetHook(QarError* (*makeError)(const QarBaseUnknown* next)) { makeError_ = makeError; }

  private:
    enum State { None, Asked, Obeyed };

    static void End(const QarBaseUnknown* next);
    static QarVar<QarError>& Error();

    static inline constinit std::atomic<State> state_ = None;
    static_assert(std::atomic<State>::is_always_lock_free);
    static inline QarError* (*makeError_)(const QarBaseUnknown* next) = nullptr;
};
