#pragma once

#include "QarUnicodeString.h"

#include <optional>

class QarZebMajordome;

// The unit behind a number of a text, written as other languages do: 7850kg/m^3
struct QarZebForeignUnit {
    // With the number where that has to change, too.
    QarUnicodeString written, own;
    int position;

    // The unit to which the character at `place` belongs. Reads only the text around it.
    static std::optional<QarZebForeignUnit> Find(QarZebMajordome& names, int place);
};
