#pragma once

#include "QarUnicodeString.h"

// What to write instead of words and signs of other languages. All give an empty text for what isn't one.

// Any word or sign with which the text begins.
QarUnicodeString QarZebTellForeignWord(std::u16string_view text);
// A word that begins a statement.
QarUnicodeString QarZebTellForeignStatement(const QarUnicodeString& word);
// One of these that ends a loop or text elsewhere.
QarUnicodeString QarZebTellLeaving(const QarUnicodeString& word);
// What stands before a bracket.
QarUnicodeString QarZebTellForeignFunction(const QarUnicodeString& name);

// Instead of "foreign", write: own. Empty without `own`.
QarUnicodeString QarZebTellInstead(const QarUnicodeString& foreign, const QarUnicodeString& own);
