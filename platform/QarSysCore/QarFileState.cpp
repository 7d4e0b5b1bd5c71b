/*
 * One stat call supplies both times and the size; a folder or other irregular file gives the same
 * state as a missing one.
 */
#include "QarFileState.h"

#include "QarFiles.h"

#include <sys/stat.h>

QarFileState QarFileState::Of(const QarUnicodeString& path)
{
    struct stat status;
    if (stat(QarNativePath(path).c_str(), &status) != 0 || !S_ISREG(status.st_mode)) return {};
    const auto nanoseconds = [](const timespec& time) { return time.tv_sec * 1'000'000'000 + time.tv_nsec; };
    return {nanoseconds(status.st_mtim), nanoseconds(status.st_ctim), status.st_size};
}
