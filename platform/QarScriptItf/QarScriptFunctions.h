#pragma once

#include "any.h"

#include <span>
#include <vector>

// A function that every script has.
struct QarScriptBuiltin {
    const char* name; // as users write it
    int least, most;  // number of arguments
    any (*call)(std::span<const any> arguments);
    bool asks = false; // what an argument is: one that nothing has set is as good as others
};
// The name in small letters; null for none.
const QarScriptBuiltin* QarFindScriptBuiltin(const QarUnicodeString& name);
// All of them, for messages.
std::vector<QarUnicodeString> QarScriptBuiltinNames();

// Whether an argument is there: it may also be left out between others.
bool QarScriptIsGiven(std::span<const any> arguments, std::size_t index);
int QarScriptOptional(std::span<const any> arguments, std::size_t index, int otherwise);

// A value with a name, such as vbCrLf. The name in small letters; null for all others.
const any* QarFindScriptConstant(const QarUnicodeString& name);

// The functions by what they work on, each family in a file of its name.
std::span<const QarScriptBuiltin> QarScriptConversions();
std::span<const QarScriptBuiltin> QarScriptNumberFunctions();
std::span<const QarScriptBuiltin> QarScriptTextFunctions();
std::span<const QarScriptBuiltin> QarScriptTextSearches();
std::span<const QarScriptBuiltin> QarScriptNumberTexts();
std::span<const QarScriptBuiltin> QarScriptArrayFunctions();
std::span<const QarScriptBuiltin> QarScriptMessages();
