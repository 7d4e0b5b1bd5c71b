#pragma once

#include "QarUnicodeString.h"

#include <cstddef>

// A text that is equal for equal bytes, on every machine and in every version: documents store it to see that a file
// has changed. Algorithm 2 is the only one.
int ZVRSysHash_Digest(int algorithm, const void* bytes, std::size_t size, QarUnicodeString& text);
