#pragma once

#include "QarIScriptServices.h"

class QarDocument;

// Texts held in memory.
class QarScriptMemoryRef
{
  public:
    static HRESULT CreateReference(const char* name, QarIScriptReference_var& reference);
};

// The scripts of a document, by the names that the user sees.
class QarScriptDocumentRef
{
  public:
    static HRESULT CreateReference(QarDocument* document, QarIScriptReference_var& reference);
};

// Files in a folder, which must be there. Paths come with backslashes.
class QarScriptDirectoryRef
{
  public:
    static HRESULT CreateReference(const QarUnicodeString& folder, QarIScriptReference_var& reference);
};

// One project file: a plain text. Its program has the name of the file without ".qarvba".
class QarScriptQarVBARef
{
  public:
    static HRESULT CreateReference(const QarUnicodeString& path, QarIScriptReference_var& reference);
};

// Whether the text of the file can run, whatever its name.
bool QarIsScriptFile(const QarUnicodeString& path);
