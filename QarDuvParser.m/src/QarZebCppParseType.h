#pragma once

#include "QarIZebTerm.h"
#include "QarIZebType.h"

// What the grammar knows of a word, or of what it has made of some. Copied as plain bytes: the reading of the text owns
// the terms and types.
struct QarZebCppParseType {
    int position; // of the first word in the parsed text
    int length;   // of that word
    int code;     // of a truth value, a type word or a direction
    double number;
    QarIZebTerm* term;
    QarIZebType* type;
};
