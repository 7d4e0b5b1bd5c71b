#pragma once

#include "QarIZebMKSUnit.h"
#include "QarZebEvalContext.h"

#include <vector>

class QarZebTerm;

// A product out of a handbook whose equations are for the numbers of given units: v = PI*d*n/1000 gives m/min for mm
// and rpm. Here the parameters know their units, and a speed in rpm is an angle in a time, so that the product fits but
// has a wrong value.
struct QarZebNumericEquation {
    QarUnicodeString written, meant;
    bool countsTurns; // rather than only converting units

    // All in a value. The target, which may be null, is the unit of what gets the value.
    static std::vector<QarZebNumericEquation> FindAll(QarZebTerm& value, const QarIZebMKSUnit_var& target,
                                                      const QarZebEvalContext* context);
};
