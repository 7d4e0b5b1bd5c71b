#pragma once

#include "QarUnicodeString.h"

#include <map>
#include <string>

// The files that a session may replace without a question: those where it has opened or saved its document, and those
// that the user was told of, as long as they stay as they are.
class KnownDocuments
{
  public:
    // With the fingerprint of the file, as QarDocumentFile tells it.
    void Note(const QarUnicodeString& file, const std::string& content);
    // Whether another document is there. Notes it, since the user is told now.
    bool FindOther(const QarUnicodeString& file);

  private:
    std::map<std::string, std::string> contents_; // by the path without links
};
