#pragma once

#include "QarUnicodeString.h"

#include <optional>

// The unit behind a number of a text, written as other languages do: 7850kg/m^3
struct QarZebForeignUnit {
    QarUnicodeString written, own;
    int position;

    // The one to which the character there belongs. Reads no more than what is around it.
    static std::optional<QarZebForeignUnit> Find(std::u16string_view text, int place);
};
