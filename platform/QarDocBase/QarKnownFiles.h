#pragma once

#include <string>
#include <unordered_map>

// What the user of a document knows of files, by their paths without links: those from which it was opened or to which
// it was saved, as they were then, and those of which he was told, as they were at that moment. Whatever else is there
// by now isn't replaced without telling him.
class QarKnownFiles
{
  public:
    // With the fingerprint of the file, as QarDocumentFile tells it. Empty when there is none yet.
    void Note(const std::string& path, const std::string& fingerprint) { fingerprints_[path] = fingerprint; }
    bool Has(const std::string& path) const { return fingerprints_.contains(path); }
    // Whether there is something else than the user knows. Notes it, since he is told now.
    bool FindOther(const std::string& path);

  private:
    std::unordered_map<std::string, std::string> fingerprints_;
};
