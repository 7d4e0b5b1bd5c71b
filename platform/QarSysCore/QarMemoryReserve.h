#pragma once

#include <atomic>
#include <new>

// For what must not stop halfway, such as a change and the way back, or the deletion of a feature. Where an allocation
// would fail meanwhile, it gets a reserve. Once that is used up, and there is no memory for another one, such work
// fails before it has begun. What destructors do must be tried all the same: std::nothrow.
//
// Costs nearly nothing: each change of a value makes one.
class QarMemoryReserve
{
  public:
    QarMemoryReserve()
    {
        if (IsMissing() && !Fill()) throw std::bad_alloc();
        Count(1);
    }
    explicit QarMemoryReserve(std::nothrow_t)
    {
        if (IsMissing()) Fill();
        Count(1);
    }
    QarMemoryReserve(const QarMemoryReserve&) = delete;
    QarMemoryReserve& operator=(const QarMemoryReserve&) = delete;
    ~QarMemoryReserve() { Count(-1); }

  private:
    static constexpr auto anyOrder = std::memory_order_relaxed;

    // Inside another one, what is left has to do.
    static bool IsMissing() { return !users_.load(anyOrder) && !reserve_.load(anyOrder); }
    static bool Fill();
    // Only the engine's thread counts.
    static void Count(int more) { users_.store(users_.load(anyOrder) + more, anyOrder); }
    // Called when an allocation fails, in any thread.
    static void GiveAway();
    // Whoever was called before, and helps when there is no reserve for it. The first call puts GiveAway there.
    static std::new_handler Former();

    static inline constinit std::atomic<int> users_ = 0;
    static inline constinit std::atomic<void*> reserve_ = nullptr;
};
