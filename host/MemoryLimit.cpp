#include "MemoryLimit.h"

#include <algorithm>
#include <fstream>
#include <new>
#include <sys/resource.h>
#include <unistd.h>

namespace
{
// Of the machine, or of the container.
rlim_t Memory()
{
    rlim_t memory = static_cast<rlim_t>(sysconf(_SC_PHYS_PAGES)) * sysconf(_SC_PAGESIZE);
    for (const char* file : {"/sys/fs/cgroup/memory.max", "/sys/fs/cgroup/memory/memory.limit_in_bytes"})
        if (rlim_t allowed = 0; std::ifstream(file) >> allowed) memory = std::min(memory, allowed);
    return memory;
}

// Where the user limits addresses (ulimit -v), the program's files have taken some already.
rlim_t FreeAddresses()
{
    rlimit addresses{RLIM_INFINITY, RLIM_INFINITY};
    rlim_t takenPages = 0;
    getrlimit(RLIMIT_AS, &addresses);
    std::ifstream("/proc/self/statm") >> takenPages;
    return addresses.rlim_cur - takenPages * sysconf(_SC_PAGESIZE);
}

rlimit limit;
rlim_t highest = RLIM_INFINITY; // until LimitMemory

void Allow(rlim_t memory)
{
    limit.rlim_cur = memory;
    if (highest != RLIM_INFINITY) setrlimit(RLIMIT_DATA, &limit);
}

// Raises the limit a little: handling the failure needs memory, too, and undoing what fills the document even more.
void Fail()
{
    const rlim_t raised = std::min(limit.rlim_cur + highest / 12, highest / 6 * 5);
    Allow(std::max(limit.rlim_cur, raised));
    throw std::bad_alloc();
}
} // namespace

void LimitMemory()
{
    if (getrlimit(RLIMIT_DATA, &limit) != 0) return;
    highest = std::min({limit.rlim_cur, FreeAddresses(), Memory() / 4 * 3}); // the user may have set a lower one
    Allow(highest / 3 * 2);
    std::set_new_handler(&Fail);
}

std::size_t AllowedMemory() { return highest; }

MemoryToSave::MemoryToSave() : former_(limit.rlim_cur) { Allow(highest); }
MemoryToSave::~MemoryToSave() { Allow(former_); }
