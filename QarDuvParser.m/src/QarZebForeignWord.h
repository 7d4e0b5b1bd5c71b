#pragma once

#include "QarUnicodeString.h"

// What to write instead of words and signs of other languages. All give an empty text for what isn't one.

// Any word or sign with which the text begins.
QarUnicodeString QarZebTellForeignWord(std::u16string_view text);
// A word that begins a statement.
QarUnicodeString QarZebTellForeignStatement(const QarUnicodeString& word);
// Only words like "break" and "return", which leave a loop or text early.
QarUnicodeString QarZebTellLeaving(const QarUnicodeString& word);
// The name of a called function.
QarUnicodeString QarZebTellForeignFunction(const QarUnicodeString& name);

// Instead of "foreign", write: own. Empty without `own`.
QarUnicodeString QarZebTellInstead(const QarUnicodeString& foreign, const QarUnicodeString& own);
