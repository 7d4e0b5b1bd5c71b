#pragma once

#include "QarUnicodeString.h"

// Boxes that the user sees at once. QarUserHandler shows and answers them, also in batch. The last argument names the
// function's own kind and isn't needed.

void QarShowError(const QarUnicodeString& text, const QarUnicodeString& title, const char* kind);
void QarShowWarning(const QarUnicodeString& text, const QarUnicodeString& title, const char* kind);
void QarShowInformation(const QarUnicodeString& text, const QarUnicodeString& title, const char* kind);

// 3 yes, 4 no, anything else cancel.
int QarAskQuestion(const QarUnicodeString& text, const QarUnicodeString& title, const char* kind);
int QarAskQuestionWithCancel(const QarUnicodeString& text, const QarUnicodeString& title, const char* kind);
// 3 OK, anything else cancel.
int QarAskToGoOn(const QarUnicodeString& text, const QarUnicodeString& title, const char* kind);
