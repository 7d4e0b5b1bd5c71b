#pragma once

#include "any.h"

#include <span>

// A function that every script has.
struct QarScriptBuiltin {
    const char* name; // in small letters
    int least, most;  // number of arguments
    any (*call)(std::span<const any> arguments);
};
// The name in small letters; null for none.
const QarScriptBuiltin* QarFindScriptBuiltin(const QarUnicodeString& name);
