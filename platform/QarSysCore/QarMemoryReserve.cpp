#include "QarMemoryReserve.h"

#include <atomic>

namespace
{
constexpr std::size_t size = 1 << 20; // the system gives it no pages before it is used
constinit std::atomic<void*> reserve = nullptr;

void GiveAway()
{
    void* given = reserve.exchange(nullptr);
    if (!given) throw std::bad_alloc();
    ::operator delete(given);
}
} // namespace

QarMemoryReserve::QarMemoryReserve() : former_(std::get_new_handler())
{
    if (former_ == &GiveAway) return; // inside another one
    if (!reserve) reserve = ::operator new(size);
    std::set_new_handler(&GiveAway);
}

QarMemoryReserve::QarMemoryReserve(std::nothrow_t) : former_(std::get_new_handler())
{
    if (former_ == &GiveAway) return;
    if (!reserve) reserve = ::operator new(size, std::nothrow);
    std::set_new_handler(&GiveAway);
}

QarMemoryReserve::~QarMemoryReserve()
{
    if (!reserve) reserve = ::operator new(size, std::nothrow); // the next work tells when there is no memory for it
    std::set_new_handler(former_);
}
