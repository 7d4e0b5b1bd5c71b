#pragma once

#include "QarUnicodeString.h"

#include <unordered_map>

// The texts of one catalog file by key. A file holds one entry a line, `key = "text"`, with \n, \" and \\ for a line
// end, a quote and a backslash; lines that begin with # are comments. A loaded catalog is kept as long as the process
// lives.
class QarCatalog
{
  public:
    // Looks in the folders of QarMsgCatalogPath, then in the installed resources. The name can come from a user's text:
    // any but letters, digits and "_" names nothing. Null when there is no such file.
    static QarCatalog* Find(const QarString& name, const char* ending);

    // Adds the texts of the file in that folder; false when it can't be read.
    static bool Load(const QarString& name, const char* ending, const QarUnicodeString& folder);

    // Null when the key is missing.
    const QarUnicodeString* Text(const QarString& key) const;

  private:
    bool Read(const QarUnicodeString& path);

    std::unordered_map<std::string, QarUnicodeString> texts_;
};
