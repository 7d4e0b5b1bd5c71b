#pragma once

#include "QarZebWayOut.h"
#include "QarZebWords.h"

// What to write instead of words and signs of other languages. All give an empty way out for what isn't one.

// Any word or sign that begins there.
QarZebWayOut QarZebInsteadOfWord(std::u16string_view text, std::size_t place);
// A word that begins a statement, or is called in one.
QarZebWayOut QarZebInsteadOfStatement(std::u16string_view text, const QarZebWord& word);
// Only words like "break" and "return", which leave a loop or text early.
QarZebWayOut QarZebInsteadOfLeaving(std::u16string_view text, const QarZebWord& word);

// Such as "math" in math.pi
bool QarZebIsModule(const QarUnicodeString& name);

// Instead of what stands there, write: own
QarZebWayOut QarZebWriteInstead(std::u16string_view text, int position, int length, const QarUnicodeString& own);
// From the catalog, about what that does in rare cases.
void QarZebAddNote(QarZebWayOut& wayOut, const char* note);
// The same message about what may be meant otherwise, so that only the user can change it. Empty without `own`.
QarUnicodeString QarZebTellInstead(const QarUnicodeString& foreign, const QarUnicodeString& own);
