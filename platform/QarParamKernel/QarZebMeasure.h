#pragma once

#include "QarUnicodeString.h"

#include <optional>

// A number as people write it, with what stands behind it: the symbol of a unit, or nothing.
struct QarZebMeasure {
    double number;
    QarUnicodeString symbol;

    // The number is one of the language, with or without sign. Blanks around both parts are skipped.
    static std::optional<QarZebMeasure> Read(const QarUnicodeString& text);
};
