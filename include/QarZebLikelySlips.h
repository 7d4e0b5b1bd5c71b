#pragma once

#include "QarZebParsedBody.h"

// What a text gives although hardly anybody means it, with what to write instead. It reads, and its units fit. For
// whoever has typed it: stored texts go on as they are.
QarListValQarUnicodeString QarZebFindLikelySlips(const QarZebParsedBody& text);
