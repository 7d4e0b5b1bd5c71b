#include "QarFileId.h"

#include "QarDocEnvManager.h"
#include "QarFiles.h"

QarBaseUnknown_var QarFileId::GetEnvironment() { return QarDocEnvManager::GetEnvironment("File"); }

QarUnicodeString QarFileId::RealPath(QarUnicodeString path)
{
    QarUnicodeString real;
    if (QarGetRealPath(path, real) >= 0) return real;
    path.ReplaceAll("\\", "/");
    return path;
}

QarUnicodeString QarFileId::Locate(const QarUnicodeString& path, QarIDocId* document)
{
    if (!path.GetLengthInChar() || QarFileAccess(path, 0) == 0 || !document) return path;
    const auto nameAt = [](const QarUnicodeString& text) { return text.Units().find_last_of(u"/\\") + 1; };
    const QarUnicodeString folder(document->GetPath().Units().substr(0, nameAt(document->GetPath())));
    const QarUnicodeString beside = folder + QarUnicodeString(path.Units().substr(nameAt(path)));
    return QarFileAccess(beside, 0) == 0 ? beside : path;
}
