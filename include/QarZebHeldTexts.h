#pragma once

#include "QarISpecObject.h"

#include <vector>

// A text that other texts can read from an object, although it is no value of a parameter: its comment, for example.
struct QarZebHeldText {
    QarUnicodeString member; // by which they read it
    QarUnicodeString text;
};

// What the feature holds of that kind. Left out are the texts of relations and scripts, numbers, and plain names such
// as "Pad.1", which say nothing that could run.
std::vector<QarZebHeldText> QarZebHeldTexts(const QarISpecObject_var& feature);
