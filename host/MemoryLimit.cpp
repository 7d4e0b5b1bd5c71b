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

rlimit limit;
rlim_t highest = RLIM_INFINITY;

// Raises the limit a little: handling the failure needs memory, too, and undoing what fills the document even more.
void Fail()
{
    limit.rlim_cur = std::min(limit.rlim_cur + highest / 12, highest);
    setrlimit(RLIMIT_DATA, &limit);
    throw std::bad_alloc();
}
} // namespace

void LimitMemory()
{
    if (getrlimit(RLIMIT_DATA, &limit) != 0) return;
    highest = std::min(limit.rlim_cur, Memory() / 4 * 3); // the user may have set a lower one
    limit.rlim_cur = highest / 3 * 2;
    if (setrlimit(RLIMIT_DATA, &limit) == 0) std::set_new_handler(&Fail);
}

std::size_t AllowedMemory() { return highest; }
