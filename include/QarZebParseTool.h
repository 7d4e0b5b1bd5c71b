#pragma once

#include "QarIZebTerm.h"
#include "QarIZebType.h"
#include "QarUnicodeString.h"

// A name of the parsed text, with what was built for it.
struct QarZebParseTool {
    QarZebParseTool() = default;
    QarZebParseTool(const QarUnicodeString& name, int position) : name(name), position(position) {}

    QarIZebTerm_var term;
    QarIZebType_var type;
    QarUnicodeString name;
    int position = 0; // of its first character in the parsed text, from 0
};
