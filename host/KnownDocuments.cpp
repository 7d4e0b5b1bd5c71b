/*
 * Remembers documents by resolved path and fingerprint, so that a file counts as another one only
 * when its content differs from what was last noted there.
 */
#include "KnownDocuments.h"

#include "QarDocumentFile.h"
#include "QarFileId.h"

#include <utility>

static std::string PathOf(const QarUnicodeString& file) { return QarFileId::RealPath(file).CastToCharPtr(); }

void KnownDocuments::Note(const QarUnicodeString& file, const std::string& content)
{
    contents_[PathOf(file)] = content;
}

bool KnownDocuments::FindOther(const QarUnicodeString& file)
{
    const std::string path = PathOf(file);
    if (!QarDocumentFile::IsDocument(path)) return false;
    const std::string content = QarDocumentFile::Fingerprint(path);
    // Compares and notes in one step: a second call for an unchanged file gives false.
    return std::exchange(contents_[path], content) != content;
}
