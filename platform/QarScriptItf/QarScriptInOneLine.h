#pragma once

#include "QarUnicodeString.h"

// The statements with ":" between them in place of line ends, and without comments. They do the same. Throws a
// QarScriptError where they can't be taken apart.
QarUnicodeString QarScriptInOneLine(const QarUnicodeString& statements);
