#pragma once

#include "QarIZebTerm.h"
#include "QarIZebType.h"

// A word of the text, or the term or type that the grammar has made of several. Copied as plain bytes: the reading of
// the text owns the terms and types.
struct QarZebCppParseType {
    int position; // of the first word in the parsed text
    int length;   // of that word
    int code;     // of a truth value, a type word or a direction
    double number;
    QarIZebTerm* term;
    QarIZebType* type;
};
