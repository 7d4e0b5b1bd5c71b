#pragma once

#include "QarUnicodeString.h"

#include <cstdint>

// Differs once a file was saved, also within the same second. The initial state means that there is no such file.
struct QarFileState {
    static QarFileState Of(const QarUnicodeString& path);
    bool operator==(const QarFileState&) const = default;

    std::int64_t seconds = 0, nanoseconds = 0; // since 1970 UTC
    std::int64_t size = -1;
};
