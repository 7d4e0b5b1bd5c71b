#pragma once

#include <atomic>
#include <new>

// For what must not stop halfway, such as a change and the way back, or the deletion of a feature. Where an allocation
// would fail meanwhile, it gets a reserve. Once that is used up, and there is no memory for another one, such work
// fails before it has begun. What destructors do must be tried all the same: std::nothrow.
//
// There is a second reserve for all other work. When that is used up, memory that others can do without is freed before
// the next change, so that such work doesn't fail while there is any.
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

    // `relief` frees memory that can be done without, such as old steps of undo. False when there is none.
    static void SetRelief(bool (*relief)());
    // For work that has failed for lack of memory, and may succeed now.
    static bool Relieve() { return relief_ && relief_(); }

  private:
    static constexpr auto anyOrder = std::memory_order_relaxed;

    // Whether a reserve has to be filled. While another object of this class lives, what is left of it has to do.
    static bool IsMissing() { return !users_.load(anyOrder) && !areFull_.load(anyOrder); }
    static bool Fill();
    static bool Fill(std::atomic<void*>& reserve);
    // Only the engine's thread counts.
    static void Count(int more) { users_.store(users_.load(anyOrder) + more, anyOrder); }
    // Called when an allocation fails, in any thread.
    static void GiveAway();
    // Makes GiveAway the function that a failed allocation calls. One that the host has set is called when no reserve
    // is left.
    static void StandFirst();

    static inline constinit std::atomic<int> users_ = 0;
    static inline constinit std::atomic<bool> areFull_ = false;
    static inline constinit std::atomic<void*> reserve_ = nullptr, forOthers_ = nullptr;
    static inline constinit std::atomic<bool> hasFailed_ = false;
    static inline constinit std::atomic<std::new_handler> former_ = nullptr;
    static inline bool (*relief_)() = nullptr;
};
