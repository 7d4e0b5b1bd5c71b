#include "QarKnownDocuments.h"

#include "QarDocumentFile.h"

#include <algorithm>
#include <filesystem>

QarKnownDocuments::Fingerprints::const_iterator QarKnownDocuments::Find(const std::string& path) const
{
    const auto named = fingerprints_.find(path);
    if (named != fingerprints_.end()) return named;
    return std::ranges::find_if(fingerprints_, [&](const auto& known) {
        std::error_code missing;
        return std::filesystem::equivalent(known.first, path, missing);
    });
}

void QarKnownDocuments::Note(const std::string& path, const std::string& fingerprint)
{
    const auto known = Find(path);
    fingerprints_[known == fingerprints_.end() ? path : known->first] = fingerprint;
}

bool QarKnownDocuments::FindOther(const std::string& path)
{
    const std::string fingerprint = QarDocumentFile::Fingerprint(path);
    const auto known = Find(path);
    if (fingerprint.empty() || (known != fingerprints_.end() && known->second == fingerprint)) return false;
    Note(path, fingerprint);
    return true;
}
