#include "ZVRSysHash.h"

#include <xxhash.h>

int ZVRSysHash_Digest(int algorithm, const void* bytes, std::size_t size, QarUnicodeString& text)
{
    constexpr int Xxh64 = 2;
    if (algorithm != Xxh64) return -1;
    text = QarUnicodeString::BuildFromNum(XXH64(bytes, size, 0), "%x");
    return 0;
}
