#pragma once

#include "any.h"

#include <span>
#include <vector>

// A function that every script has.
struct QarScriptBuiltin {
    const char* name; // as users write it
    int least, most;  // number of arguments
    any (*call)(std::span<const any> arguments);
};
// The name in small letters; null for none.
const QarScriptBuiltin* QarFindScriptBuiltin(const QarUnicodeString& name);
// All of them, for messages.
std::vector<QarUnicodeString> QarScriptBuiltinNames();

// The text that a variable such as vbCrLf has until the script gives it another value. The name in small letters; null
// for all others.
const char* QarFindScriptText(const QarUnicodeString& name);
