#pragma once

#include "QarIZebParm.h"

// What a symmetric relation computes, written "A*INPUT + B". A and B may be missing, and A may be a mere "-".
struct LinearLaw {
    QarUnicodeString input;
    double factor = 1, offset = 0; // in storage units

    // For a result of that type, in whose unit B is. Throws UnreadableParameter.
    static LinearLaw Read(const QarUnicodeString& text, const QarIZebType_var& result);
};
