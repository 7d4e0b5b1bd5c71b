#pragma once

#include "QarUnicodeString.h"

#include <cstdint>

// Differs once a file was saved, also within the same second, or replaced by one of the same size and date. The initial
// state means that there is no such file.
struct QarFileState {
    static QarFileState Of(const QarUnicodeString& path);
    bool operator==(const QarFileState&) const = default;

    // In nanoseconds since 1970 UTC. New rights or another name count as a change, too.
    std::int64_t saved = 0, changed = 0;
    std::int64_t size = -1;
};
