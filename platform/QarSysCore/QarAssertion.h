#pragma once

// Broken invariants only; nothing that a user types or a file contains may reach an assertion. Writes the text, file
// and line to standard error, then aborts. `text` is "AssertionFailed:" and the tested condition.
[[noreturn]] void QarFatalAssertion(const char* text, const char* file, int line);

#define QAR_ASSERT(condition)                                                                                          \
    do {                                                                                                               \
        if (!(condition)) QarFatalAssertion("AssertionFailed:" #condition, __FILE__, __LINE__);                        \
    } while (false)

// For tests: called before the abort, and expected to throw. Gives the former handler back.
using QarAssertionHandler = void (*)(const char* text, const char* file, int line);
QarAssertionHandler QarSetAssertionHandler(QarAssertionHandler handler);
