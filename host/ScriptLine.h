#pragma once

#include "QarJournalItem.h"
#include "ScriptVariables.h"

#include <optional>

// A call of the journal as a line of a script, which has the collections of the document as `Parameters` and
// `Relations`. What the call makes is kept in a variable, from which later lines take it. Null when no script finds its
// objects or can hold its letters. Empty when it changed nothing that a document holds.
// Files are named as the document at the path sees them, too: the script may be copied with both.
std::optional<QarUnicodeString> ScriptLine(const QarJournalItem& call, const QarUnicodeString& document,
                                           ScriptVariables& made);
