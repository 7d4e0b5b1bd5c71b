#pragma once

#include "QarUnicodeString.h"

// The kinds of sheets as factories number them. QarIZebSheet::SourceFormat numbers them otherwise.
struct QarZebSheetKind {
    enum Kind { ByFile = 0, Excel = 1, Text = 2, Lotus = 3, InModel = 4 };

    // By the ending of the file, in any case.
    static Kind Of(const QarUnicodeString& ending);
};
