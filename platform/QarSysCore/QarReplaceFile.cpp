#include "QarReplaceFile.h"

#include "QarFileRights.h"
#include "QarFolderLock.h"
#include "QarOpenFile.h"
#include "QarSizeLimitAsError.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <optional>
#include <sys/stat.h>
#include <system_error>
#include <unistd.h>
#include <uuid/uuid.h>

namespace fs = std::filesystem;

namespace
{
[[noreturn]] void Fail(int reason = errno) { throw std::system_error(reason, std::generic_category()); }

void WriteAll(int file, std::string_view content)
{
    while (!content.empty()) {
        const ssize_t written = write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) Fail();
        content.remove_prefix(std::max<ssize_t>(written, 0));
    }
}

std::string NewName()
{
    uuid_t random; // also in a forked process
    uuid_generate(random);
    char name[UUID_STR_LEN];
    uuid_unparse(random, name);
    return std::string(".") + name;
}

// Gives the file another name, if nothing has that. Some file systems can't do it at once.
int MoveToNew(const char* file, const char* name)
{
    if (renameat2(AT_FDCWD, file, AT_FDCWD, name, RENAME_NOREPLACE) == 0) return 0;
    return errno == EINVAL && link(file, name) == 0 ? unlink(file) : -1;
}

// With the rights of `source`, if there is one. `move` gives the whole file its name.
void Write(const std::string& path, std::string_view content, const std::string& source,
           int (*move)(const char* file, const char* name))
{
    std::optional<QarFileRights> rights;
    if (!source.empty()) rights.emplace(source);
    const mode_t mode = rights ? rights->NarrowMode() : 0666;
    const QarSizeLimitAsError limit;
    const fs::path folder = fs::path(path).parent_path();
    const std::string beside = folder / NewName();
    const auto store = [&](int file) {
        if (file < 0) Fail();
        if (rights) rights->GiveTo(file);
        WriteAll(file, content);
        if (fsync(file) != 0) Fail();
    };
    try {
        // It gets a name when it is whole, where the file system can do that: who is killed leaves nothing behind.
        bool isThere = false;
        if (const QarOpenFile nameless(folder, O_WRONLY | O_TMPFILE, mode); nameless >= 0) {
            store(nameless);
            const std::string written = "/proc/self/fd/" + std::to_string(nameless);
            isThere = linkat(AT_FDCWD, written.c_str(), AT_FDCWD, beside.c_str(), AT_SYMLINK_FOLLOW) == 0;
        }
        if (!isThere) store(QarOpenFile(beside, O_WRONLY | O_CREAT | O_EXCL, mode));
        if (move(beside.c_str(), path.c_str()) != 0) Fail();
    } catch (...) {
        unlink(beside.c_str());
        throw;
    }
    fsync(QarOpenFile(folder, O_RDONLY | O_DIRECTORY));
}

void Replace(const std::string& path, std::string_view content, const std::string& source)
{
    struct stat former;
    const bool exists = stat(path.c_str(), &former) == 0;
    // A link that can't be followed stays one.
    if (!exists && lstat(path.c_str(), &former) == 0) Fail(ENOENT);
    if (exists && !S_ISREG(former.st_mode)) Fail(S_ISDIR(former.st_mode) ? EISDIR : EINVAL);
    if (exists && access(path.c_str(), W_OK) != 0) Fail();
    Write(path, content, exists ? path : source, &rename);
}

// 0, or the reason of the failure.
template <class Action>
int Attempt(Action action)
{
    try {
        action();
        return 0;
    } catch (const std::system_error& error) {
        return error.code().value();
    }
}
} // namespace

int QarReplaceFile(const std::string& path, std::string_view content, const std::string& source)
{
    const QarFolderLock folder(path.c_str());
    return Attempt([&] {
        std::error_code error;
        const fs::path target = fs::canonical(path, error); // a link stays one
        Replace(error ? fs::absolute(path).string() : target.string(), content, source);
    });
}

int QarMakeFile(const std::string& path, std::string_view content, const std::string& source)
{
    return Attempt([&] {
        struct stat present;
        if (lstat(path.c_str(), &present) == 0) Fail(EEXIST); // which spares the work
        Write(fs::absolute(path), content, source, &MoveToNew);
    });
}
