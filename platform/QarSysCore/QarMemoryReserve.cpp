#include "QarMemoryReserve.h"

std::new_handler QarMemoryReserve::Former()
{
    static const std::new_handler former = std::set_new_handler(&GiveAway);
    return former;
}

bool QarMemoryReserve::Fill()
{
    constexpr std::size_t size = 1 << 20; // the system gives it no pages before it is used

    Former();
    reserve_ = ::operator new(size, std::nothrow);
    return reserve_;
}

void QarMemoryReserve::GiveAway()
{
    void* given = users_ ? reserve_.exchange(nullptr) : nullptr;
    if (given) return ::operator delete(given);
    if (!Former()) throw std::bad_alloc();
    Former()();
}
