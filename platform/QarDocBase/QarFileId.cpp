/*
 * Brings paths into one form, so that they can be compared as text, and finds files that now lie
 * beside their document.
 */
#include "QarFileId.h"

#include "QarDocEnvManager.h"
#include "QarFiles.h"

#include <filesystem>

namespace fs = std::filesystem;

QarBaseUnknown_var QarFileId::GetEnvironment() { return QarDocEnvManager::GetEnvironment("File"); }

QarUnicodeString QarFileId::RealPath(QarUnicodeString path)
{
    QarUnicodeString real;
    // Where no real path can be had, the given one is used with its slashes turned.
    if (QarGetRealPath(path, real) >= 0) return real;
    path.ReplaceAll("\\", "/");
    return path;
}

QarUnicodeString QarFileId::PathInRealFolder(const QarUnicodeString& path)
{
    const fs::path given = fs::absolute(QarNativePath(path));
    // Only the folder is resolved; the last name is put back unchanged.
    return (fs::path(RealPath(given.parent_path().c_str()).CastToCharPtr()) / given.filename()).c_str();
}

QarUnicodeString QarFileId::Locate(const QarUnicodeString& path, const QarUnicodeString& document)
{
    if (!path.GetLengthInChar() || QarFileAccess(path, 0) == 0) return path;
    // Without a separator, npos + 1 gives 0, so a bare name counts as a whole.
    const auto nameAt = [](const QarUnicodeString& text) { return text.Units().find_last_of(u"/\\") + 1; };
    const QarUnicodeString folder(document.Units().substr(0, nameAt(document)));
    const QarUnicodeString beside = folder + QarUnicodeString(path.Units().substr(nameAt(path)));
    return QarFileAccess(beside, 0) == 0 ? beside : path;
}
