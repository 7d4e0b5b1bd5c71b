#pragma once

#include "QarUnicodeString.h"

// A text as a terminal can show it, with "?" for each sign that would make it show something else than there is:
// control characters, and what moves or hides other signs. Texts may be somebody else's.
//
// Tabs and ends of lines stay, and what languages need: signs that join letters or part words, those that choose the
// form of an emoji or a letter, and marks of direction behind Hebrew or Arabic. A visible sign can have one of these
// behind it, and an emoji that is joined with others two.
//
// Nor can it show a byte that isn't UTF-8. In output, which other programs may read, letters in an older encoding stay
// all the same.
QarUnicodeString QarPrintable(const QarUnicodeString& text);
QarUnicodeString QarPrintableOutput(const QarUnicodeString& text);
