#pragma once

#include "QarUnicodeString.h"

#include <string>

// Files as the user names them in commands, perhaps in quotes.

// The file that a command reads. Throws Refused where RequireReachable does.
QarUnicodeString ReadSource(const QarUnicodeString& text);
// The file that a command writes. "save as x.qar" means x.qar: that throws Refused unless there is a file "as x.qar".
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
