#pragma once

#include "QarOpenFile.h"

#include <sys/file.h>

// As if another program was changing a file there.
struct LockedFolder {
    explicit LockedFolder(const std::string& path) : file(path, O_RDONLY | O_DIRECTORY) {}
    ~LockedFolder() { flock(file, LOCK_UN); } // forked processes have it, too

    const QarOpenFile file;
    const bool isLocked = flock(file, LOCK_EX | LOCK_NB) == 0; // else somebody has it
};
