#pragma once

#include <functional>
#include <utility>
#include <vector>

// Listeners may act on what they hear. While an undo exchanges changes, they can't: nothing is recorded then, and half
// of the features don't hear of anything. So what they would hear meanwhile is sent when the undo is over.
class QarLateEvents
{
  public:
    // Lives while nobody but the engine may be called.
    class Hold
    {
      public:
        Hold() { ++holds_; }
        Hold(const Hold&) = delete;
        ~Hold() { --holds_; }
    };

    // Lives around a whole undo, at whose end the events are sent. What a listener throws is shown then.
    QarLateEvents() = default;
    QarLateEvents(const QarLateEvents&) = delete;
    ~QarLateEvents();

    static bool AreHeld() { return holds_ != 0; }
    static void Add(std::function<void()> send) { waiting_.push_back(std::move(send)); }

  private:
    static inline int holds_ = 0;
    static inline std::vector<std::function<void()>> waiting_;
};
