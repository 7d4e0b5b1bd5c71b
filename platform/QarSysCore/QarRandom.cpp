#include "QarRandom.h"

#include <cstdint>

static std::uint32_t state = 1;

int QarRand()
{
    state = state * 214013 + 2531011;
    return state >> 16 & 0x7FFF; // the low bits repeat soon
}

void QarSRand(unsigned seed) { state = seed; }
