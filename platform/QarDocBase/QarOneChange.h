#pragma once

#include "QarDocumentServices.h"

#include <utility>

// All that is changed and told while one lives is one change: nothing follows it yet. What the engine does after a
// change (QarDocumentServices::SetChangeHook) runs when the outermost ends, so it never meets one that some have heard
// of and others haven't.
class QarOneChange
{
  public:
    QarOneChange()
    {
        if (!depth_++ && !isFollowed_) ++number_;
    }
    QarOneChange(const QarOneChange&) = delete;
    ~QarOneChange()
    {
        if (--depth_) return;
        const bool wasFollowed = std::exchange(isFollowed_, true);
        QarDocumentServices::RunChangeHook();
        isFollowed_ = wasFollowed;
    }

    // Also called where something is to follow although nothing has changed.
    static void Follow() { const QarOneChange nothing; }
    // The number of the change that is under way: some haven't heard of it yet, or haven't followed it.
    // 0 for none.
    static unsigned UnderWay() { return depth_ || isFollowed_ ? number_ : 0; }
    // The number of the one with which all follow what is changed now: else the next one.
    static unsigned WhenFollowed() { return depth_ || isFollowed_ ? number_ : number_ + 1; }

  private:
    static inline int depth_ = 0;
    static inline bool isFollowed_ = false; // right now
    static inline unsigned number_ = 0;
};

// A document only becomes what it was, because it is opened or by an undo. That is one change, and nothing reacts to it
// or to what follows.
class QarRestoration
{
  public:
    static bool IsUnderWay() { return depth_ != 0; }

  private:
    struct Counted {
        Counted() { ++depth_; }
        Counted(const Counted&) = delete;
        ~Counted()
        {
            if (!--depth_) QarDocumentServices::RunRestoredHook();
        }
    };

    static inline int depth_ = 0;
    const Counted counted_; // to the end of the change
    const QarOneChange untilAllIsThere_;
};
