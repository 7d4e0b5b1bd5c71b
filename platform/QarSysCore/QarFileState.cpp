#include "QarFileState.h"

#include "QarFiles.h"

#include <sys/stat.h>

QarFileState QarFileState::Of(const QarUnicodeString& path)
{
    struct stat status;
    if (stat(QarNativePath(path).c_str(), &status) != 0 || !S_ISREG(status.st_mode)) return {};
    return {status.st_mtim.tv_sec, status.st_mtim.tv_nsec, status.st_size};
}
