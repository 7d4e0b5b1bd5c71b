#include "QarKnownFiles.h"

#include "QarDocumentFile.h"

#include <utility>

bool QarKnownFiles::FindOther(const std::string& path)
{
    const std::string fingerprint = QarDocumentFile::Fingerprint(path);
    return !fingerprint.empty() && std::exchange(fingerprints_[path], fingerprint) != fingerprint;
}
