#pragma once

#include "QarUnicodeString.h"

#include <optional>

// The unit behind a number of a text, written as other languages do: 7850kg/m^3
struct QarZebForeignUnit {
    QarUnicodeString written, own;
    int position;

    // The unit to which the character at `place` belongs. Reads only the text around it.
    static std::optional<QarZebForeignUnit> Find(std::u16string_view text, int place);
};
