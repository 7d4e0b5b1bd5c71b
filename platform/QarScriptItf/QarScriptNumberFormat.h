#pragma once

#include "QarUnicodeString.h"

// How a number is written, such as "#,##0.00".
struct QarScriptNumberFormat {
    int leastWhole = 1; // digits before the point
    int leastDecimals = 0, mostDecimals = 0;
    int shift = 0; // of the point to the right, as for percent
    bool hasGroups = false;
    bool isPercent = false;

    // Throws a QarScriptError without line for other formats.
    static QarScriptNumberFormat Read(const QarUnicodeString& format);
    // Rounds the digits that users see: 0.285 is 0.29, though the number is a bit smaller.
    QarUnicodeString Write(double number) const;
};
