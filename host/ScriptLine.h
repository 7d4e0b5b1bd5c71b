#pragma once

#include "QarJournalItem.h"

#include <optional>

// A call of the journal as a line of a script, which has the collections of the document as `Parameters` and
// `Relations`. Null when no script finds its objects. Empty when it changed nothing that a document holds.
std::optional<QarUnicodeString> ScriptLine(const QarJournalItem& call);
