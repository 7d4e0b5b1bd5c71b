#pragma once

#include "QarUnicodeString.h"

// A text as a terminal can show it, with "?" for each sign that would make it show something else than there is:
// control characters, and what moves or hides other signs. Texts may be somebody else's.
//
// Tabs and ends of lines stay, and what languages need: signs that join letters or part words, and marks of direction
// behind Hebrew or Arabic.
QarUnicodeString QarPrintable(const QarUnicodeString& text);
