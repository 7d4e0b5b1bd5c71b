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
