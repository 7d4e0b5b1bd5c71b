#pragma once

#include "QarUnicodeString.h"

// The process and its surroundings.

// Null when unset, empty when set to nothing. Read anew at each call.
const char* QarGetEnv(const char* name);
// 0 when set.
int QarGetEnvValue(const char* name, QarUnicodeString* value = nullptr);

// Starts a program, without a shell between. The arguments begin with the program's own name and end with null. Mode 1
// returns once it runs, any other waits for its end and gives its exit status. -1 when the program can't be started.
int QarStartProcess(const char* program, char* const* arguments, int mode, void* launcher, int& result);

// Through QarUserHandler, so that a test needn't wait and can set the time.
void QarSleep(int milliseconds);
// Real time in milliseconds, which may wrap: look at differences.
int QarClock();

// Of the C locale.
const char* QarGetDecimalPoint();
