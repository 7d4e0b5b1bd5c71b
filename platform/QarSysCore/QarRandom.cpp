#include "QarRandom.h"

#include <cstdint>
#include <utility>

static std::uint32_t state = 1;
static unsigned (*pendingSeed)() = nullptr;

int QarRand()
{
    if (pendingSeed) QarSRand(std::exchange(pendingSeed, nullptr)());
    state = state * 214013 + 2531011;
    return state >> 16 & 0x7FFF; // the low bits repeat soon
}

void QarSRand(unsigned seed)
{
    pendingSeed = nullptr;
    state = seed;
}

void QarSeedAtNextDraw(unsigned (*seed)()) { pendingSeed = seed; }
