#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

// Files by their path. Every path may have "\" for "/". Results are 0 for success and negative for failure, unless told
// otherwise.

// As the file system takes it.
std::string QarNativePath(const QarUnicodeString& path);
// The absolute path with links resolved, also for a file that doesn't exist yet in a folder that does. Otherwise the
// result is empty.
int QarGetRealPath(const QarUnicodeString& path, QarUnicodeString& realPath);
// $NAME and ${NAME} become the values of the environment; unknown ones stay.
QarUnicodeString QarExpandString(const QarUnicodeString& text);
void QarMakePath(const QarUnicodeString& folder, const QarUnicodeString& name, QarUnicodeString& path);

// Mode 0: exists; 2: can be written; 4: can be read.
int QarFileAccess(const QarUnicodeString& path, int mode, int = 0);
// Whether the rights to the file, or to a folder above it, keep it from being read. Such a folder also hides whether
// the file exists.
bool QarLacksRightToRead(const QarUnicodeString& path);
// Seconds since 1970 UTC.
int QarFileStat(const QarUnicodeString& path, std::int64_t& modified);
// One level; success when the folder is there afterwards.
int QarCreateDirectory(const QarUnicodeString& path);
// Success only when all was written. Without `overwrite` an existing file stays, which is a failure.
int QarFCopy(const QarUnicodeString& from, const QarUnicodeString& to, int overwrite);
// The whole file, or nothing.
int QarReadFile(const QarUnicodeString& path, std::string& content);
// All or nothing, at the end of the file. A last line that lacks its end gets it first; a missing file is made.
int QarAppendLines(const QarUnicodeString& path, std::string_view lines);
int QarDeleteFile(const QarUnicodeString& path);
// Makes the file writable.
int QarSetWriteMode(const QarUnicodeString& path);
// Names of the entries in byte order; none for a missing folder.
int QarListFolder(const QarUnicodeString& folder, QarListValQarUnicodeString& names);

// Null on failure. "w" creates or empties, "a" appends, "rb" reads.
FILE* QarFOpen(const QarUnicodeString& path, const char* mode);
// Number of bytes written or read.
int QarFWrite(const void* bytes, int length, FILE* file);
int QarFRead(void* bytes, int length, FILE* file);
// Of the whole file.
std::int64_t QarFSize(FILE* file);
// Fails when the last bytes could not be written.
int QarFClose(FILE* file);
