#pragma once

#include "QarIZebParm.h"

// What somebody who sets the range of a parameter has to tell: that the value was moved inside or, as a warning, that
// the range has no value for it to move to.
struct QarZebRangeMessage {
    explicit QarZebRangeMessage(const QarIZebParm_var& parameter);

    QarUnicodeString text, title;
    const char* kind;
};
