#include "QarMemoryReserve.h"

#include <cstddef>

namespace
{
// Lives while the host's function is called. If that calls GiveAway in turn, the allocation fails: else both would call
// each other for ever.
class Asking
{
  public:
    Asking() { isUnderWay_ = true; }
    Asking(const Asking&) = delete;
    ~Asking() { isUnderWay_ = false; }

    static bool IsUnderWay() { return isUnderWay_; }

  private:
    static inline thread_local bool isUnderWay_ = false;
};
} // namespace

void QarMemoryReserve::StandFirst()
{
    const std::new_handler present = std::get_new_handler();
    if (present == &GiveAway) return;
    former_ = present;
    std::set_new_handler(&GiveAway);
}

void QarMemoryReserve::SetRelief(bool (*relief)())
{
    relief_ = relief;
    StandFirst();
}

bool QarMemoryReserve::Fill()
{
    StandFirst();
    if (hasFailed_.exchange(false)) Relieve();
    areFull_ = Fill(reserve_) && Fill(forOthers_);
    hasFailed_ = false; // it was set by the attempts to fill the reserves
    return reserve_;
}

bool QarMemoryReserve::Fill(std::atomic<void*>& reserve)
{
    // The system gives it no pages before it is used. Free memory may lie in smaller pieces, which serve, too.
    constexpr std::size_t usual = 1 << 20, enough = usual / 8, least = usual / 32;

    const auto find = [&](std::size_t most, std::size_t least) {
        for (std::size_t size = most; !reserve && size >= least; size /= 2)
            reserve = ::operator new(size, std::nothrow);
        return reserve != nullptr;
    };
    while (!find(usual, enough))
        if (!Relieve()) return find(enough, least);
    return true;
}

void QarMemoryReserve::GiveAway()
{
    void* given = forOthers_.exchange(nullptr);
    if (!given && users_) given = reserve_.exchange(nullptr);
    areFull_ = false;
    if (given) return ::operator delete(given);
    hasFailed_ = true;
    const std::new_handler former = former_;
    if (!former || Asking::IsUnderWay()) throw std::bad_alloc();
    const Asking asking;
    former();
}
