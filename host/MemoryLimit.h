#pragma once

#include <cstddef>

// Keeps the system from ending the process when a document fills the memory: allocations fail before, which ends only
// the work that needs them.
void LimitMemory();
// In bytes, at most.
std::size_t AllowedMemory();
