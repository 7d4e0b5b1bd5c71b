#pragma once

#include "QarUnicodeString.h"

// What the text of a cell or of a column's name says besides a value: a range and a default value, as "[10;50]<20>".
// Either bound may be missing.
struct QarZebCellText {
    explicit QarZebCellText(const QarUnicodeString& text);

    // The default value; for a cell with a range alone the empty text, else the text itself.
    QarUnicodeString value;
    QarUnicodeString low, high;
    bool hasRange = false, hasDefault = false;

    bool HasLimits() const { return hasRange || hasDefault; }
    // Neither empty nor with limits.
    bool IsPlainValue() const { return !HasLimits() && value.GetLengthInChar(); }
    bool HasBounds() const { return low.GetLengthInChar() || high.GetLengthInChar(); }
    // Of a number in a cell: more than people are shown, or a long one would come back as another.
    static constexpr int digits = 15;

    // A column's name without the range.
    static QarUnicodeString WithoutRange(const QarUnicodeString& name);
};
