#pragma once

#include <map>
#include <string>

// What the user of a document knows of files: those from which it was opened or to which it was saved, as they were
// then, and those of which he was told, as they were at that moment. Whatever else is there by now isn't replaced
// without telling him. A file is the same one by whichever path it is reached.
class QarKnownDocuments
{
  public:
    // With the fingerprint of the file, as QarDocumentFile tells it. Empty when there is none yet.
    void Note(const std::string& path, const std::string& fingerprint);
    bool Has(const std::string& path) const { return Find(path) != fingerprints_.end(); }
    // Whether there is something else than the user knows. Notes it, since he is told now.
    bool FindOther(const std::string& path);

  private:
    using Fingerprints = std::map<std::string, std::string>; // by a path
    Fingerprints::const_iterator Find(const std::string& path) const;

    Fingerprints fingerprints_;
};
