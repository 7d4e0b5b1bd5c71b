#include "Allocations.h"

#include "QarUserStop.h"

#include <atomic>
#include <cstdlib>
#include <new>

static std::atomic<long> allocations = 0;
static long failing = 0;  // number of the one that finds no memory
static long stopping = 0; // and of the one at which the user stops what runs

long Allocations() { return allocations; }

FailingAllocation::FailingAllocation(long number) { failing = allocations + number; }
FailingAllocation::~FailingAllocation() { failing = 0; }
bool FailingAllocation::HasCome() { return allocations >= failing; }

StoppingAllocation::StoppingAllocation(long number) { stopping = allocations + number; }
StoppingAllocation::~StoppingAllocation()
{
    stopping = 0;
    QarUserStop::TakeBack();
}
bool StoppingAllocation::HasCome() { return allocations >= stopping; }

static void* Allocate(std::size_t size)
{
    const long number = ++allocations;
    if (number == stopping) QarUserStop::Ask();
    int failures = number == failing ? 2 : 0; // the first one leads to a reserve for anybody
    for (;;) {
        if (void* memory = failures-- > 0 ? nullptr : std::malloc(size ? size : 1)) return memory;
        const std::new_handler handler = std::get_new_handler();
        if (!handler) throw std::bad_alloc();
        handler();
    }
}

// The array and nothrow forms end in these.
void* operator new(std::size_t size) { return Allocate(size); }
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, std::size_t) noexcept { std::free(memory); }
