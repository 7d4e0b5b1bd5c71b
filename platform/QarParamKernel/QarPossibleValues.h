#pragma once

#include "QarIZebType.h"
#include "QarUnicodeString.h"

// Ends of messages about a value that isn't taken. They name the possible ones, but not all of very many.
QarUnicodeString QarTellPossibleValues(const QarListValQarUnicodeString& values);
// Those of a type that has few; nothing for another one.
QarUnicodeString QarTellPossibleValues(const QarIZebType_var& type);
