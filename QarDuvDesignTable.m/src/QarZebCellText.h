#pragma once

#include "QarIZebParm.h"

// What a cell or the name of a column says besides a value: a range and a default value, as "[10;50]<20>". Either bound
// may be missing. A cell says nothing else then: "drill <M6> holes" is a value. In a name they may stand anywhere.
struct QarZebCellText {
    explicit QarZebCellText(const QarUnicodeString& text, bool isName = false);

    // The default value; for a cell with a range alone the empty text, else the text itself.
    QarUnicodeString value;
    QarUnicodeString low, high;
    bool hasRange = false, hasDefault = false;

    bool HasLimits() const { return hasRange || hasDefault; }
    // Neither empty nor with limits.
    bool IsPlainValue() const { return !HasLimits() && value.GetLengthInChar(); }
    bool HasBounds() const { return low.GetLengthInChar() || high.GetLengthInChar(); }
    // Significant digits of numbers in cells. Users are shown fewer, which would make a long number another one.
    static constexpr int digits = 15;

    // What a cell holds for the value, in a column whose name has that unit; without one, the unit stands in the cell.
    // Empty for a list, which no cell can give back.
    static QarUnicodeString Of(const QarIZebParm_var& value, const QarUnicodeString& columnUnit);
    // A column's name without the range.
    static QarUnicodeString WithoutRange(const QarUnicodeString& name);
};
