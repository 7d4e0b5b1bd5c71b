#pragma once

#include <compare>
#include <cstddef>
#include <cstring>

// Identifies an object in every document and at any time; all zero is none. The functions of libuuid fill and read the
// bytes.
struct QarUuid {
    unsigned char bytes[16] = {};

    void CountOn()
    {
        for (int i = 15; i >= 0 && ++bytes[i] == 0; --i) {
        }
    }
    // They count on from each other: the last bytes tell them apart.
    struct Hash {
        std::size_t operator()(const QarUuid& uuid) const
        {
            std::size_t last;
            std::memcpy(&last, uuid.bytes + 8, sizeof last);
            return last;
        }
    };

    friend auto operator<=>(const QarUuid&, const QarUuid&) = default;
};

// A new one. Cheap: the process counts on from a random one.
QarUuid QarNewUuid();
