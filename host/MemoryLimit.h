#pragma once

#include <cstddef>

// Keeps the system from ending the process when a document fills the memory: allocations fail before, which ends only
// the work that needs them.
void LimitMemory();
// In bytes, at most.
std::size_t AllowedMemory();

// While one lives, the last part of the memory can be used, too. All other work leaves it: whoever has filled the rest
// must be able to save.
class MemoryToSave
{
  public:
    MemoryToSave();
    MemoryToSave(const MemoryToSave&) = delete;
    ~MemoryToSave();

  private:
    const std::size_t former_;
};
