/*
 * Locks a folder with flock on a descriptor of its own and shares that lock within the process.
 * The constructor resolves the file's folder and looks it up by device and inode, so that
 * different paths to it find the same lock; the last holder to go releases it.
 */
#include "QarFolderLock.h"

#include "QarEnvironment.h"
#include "QarError.h"
#include "QarFiles.h"
#include "QarMsgCatalog.h"
#include "QarOpenFile.h"
#include "QarUserStop.h"

#include <cerrno>
#include <filesystem>
#include <map>
#include <sys/file.h>
#include <sys/stat.h>
#include <utility>

// A process that was forked meanwhile has the descriptor, too, and would keep the lock if it was only closed.
struct QarFolderLock::Folder {
    explicit Folder(const std::string& path) : file(path, O_RDONLY | O_DIRECTORY) {}
    ~Folder() { flock(file, LOCK_UN); }

    const QarOpenFile file;
};

void QarFolderLock::WaitFor(const Folder& folder, const std::string& path)
{
    constexpr unsigned patience = 30000, moment = 2; // milliseconds
    const unsigned start = QarClock();
    // Tries without blocking, so that the user can stop the wait. An error other than a held lock
    // ends the loop without a lock.
    while (flock(folder.file, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK) {
        QarUserStop::Obey();
        if (QarClock() - start >= patience)
            QarError::Throw((new QarError)->Setup(QarGetNlsString("QarFeatStore", "FolderBusy", {path.c_str()}), 0));
        QarSleep(moment);
    }
}

QarFolderLock::QarFolderLock(const QarUnicodeString& file)
{
    static std::map<std::pair<dev_t, ino_t>, std::weak_ptr<const Folder>> known; // by this process

    QarUnicodeString target;
    QarGetRealPath(file, target);
    const std::string path = std::filesystem::path(target.CastToCharPtr()).parent_path();
    const auto folder = std::make_shared<const Folder>(path);
    struct stat status;
    if (fstat(folder->file, &status) != 0) return;
    std::weak_ptr<const Folder>& locked = known[{status.st_dev, status.st_ino}];
    folder_ = locked.lock();
    if (folder_) return;
    WaitFor(*folder, path);
    // Entered only after the wait: if that throws, the entry stays empty and the next caller tries
    // anew.
    locked = folder_ = folder;
}
