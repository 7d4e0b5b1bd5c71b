#pragma once

#include "QarZebEvalContext.h"

#include <vector>

class QarZebTerm;

// A call that takes a plain number for radians although it counts degrees: sin(180/n), tan(30), and tan(Alpha) while
// Alpha is 30.
struct QarZebNumberOfDegrees {
    QarUnicodeString written, meant;

    // All in a value.
    static std::vector<QarZebNumberOfDegrees> FindAll(QarZebTerm& value, const QarZebEvalContext* context);
};
