#pragma once

#include "QarIZebType.h"
#include "QarUnicodeString.h"

#include <functional>

// Values for a message, but not all of very many: `show` gives the text of one of them, from 1.
QarUnicodeString QarNameValues(int count, const std::function<QarUnicodeString(int number)>& show);
// Ends of messages about a value that isn't taken. They name the possible ones.
QarUnicodeString QarTellPossibleValues(int count, const std::function<QarUnicodeString(int number)>& show);
// Those of a type that has few; nothing for another one.
QarUnicodeString QarTellPossibleValues(const QarIZebType_var& type);
