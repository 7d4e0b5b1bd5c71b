#pragma once

#include "QarUnicodeString.h"

#include <string>

// Files as the user names them in commands, perhaps in quotes.

// Of a command that reads it. Throws Refused where RequireReachable does.
QarUnicodeString ReadSource(const QarUnicodeString& text);
// Of a command that writes it. "save as x.qar" means x.qar: that throws Refused unless there is a file "as x.qar".
QarUnicodeString ReadTarget(const std::string& command, const QarUnicodeString& text);

// Throws Refused where a path leads nowhere just because of a "\" in the name of a file or folder, which it takes
// for "/".
void RequireReachable(const QarUnicodeString& file);

// Also for a link that leads nowhere: saving makes its file.
bool IsMissing(const QarUnicodeString& file);
// Whether there can be a file of that name, with another content than now.
bool CanBeWritten(const QarUnicodeString& file);
// Also when neither exists yet.
bool IsSameFile(const QarUnicodeString& one, const QarUnicodeString& other);
