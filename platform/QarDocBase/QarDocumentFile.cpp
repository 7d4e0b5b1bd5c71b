#include "QarDocumentFile.h"

#include "QarError.h"
#include "QarMsgCatalog.h"

#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>
#include <uuid/uuid.h>
#include <xxhash.h>

namespace fs = std::filesystem;

namespace
{
constexpr std::string_view format = "QarDocument ";
constexpr std::size_t sumLength = 17; // with the end of the line

[[noreturn]] void FailWithReason(const char* key, int reason = errno)
{
    QarDocumentFile::Fail(key, {std::strerror(reason)});
}

class OpenFile
{
  public:
    OpenFile(const std::string& path, int flags) : descriptor_(open(path.c_str(), flags | O_CLOEXEC, 0666)) {}
    OpenFile(const OpenFile&) = delete;
    ~OpenFile()
    {
        if (descriptor_ >= 0) close(descriptor_);
    }
    operator int() const { return descriptor_; }

  private:
    int descriptor_;
};

std::string CheckSum(std::string_view text)
{
    char line[sumLength + 1];
    std::snprintf(line, sizeof line, "%016llx\n", static_cast<unsigned long long>(XXH64(text.data(), text.size(), 0)));
    return line;
}

void WriteAll(int file, std::string_view text)
{
    while (!text.empty()) {
        const ssize_t written = write(file, text.data(), text.size());
        if (written < 0 && errno != EINTR) FailWithReason("FileUnwritable");
        text.remove_prefix(std::max<ssize_t>(written, 0));
    }
}

// The new file belongs to whom the old one did, as far as the user may give it away, and has its rights.
void TakeRights(int file, const struct stat& former)
{
    static_cast<void>(fchown(file, -1, former.st_gid) + fchown(file, former.st_uid, -1));
    if (fchmod(file, former.st_mode & 07777) != 0) FailWithReason("FileUnwritable");
}
} // namespace

void QarDocumentFile::Fail(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    QarError::Throw((new QarError)->Setup(QarGetNlsString("QarFeatStore", key, parameters), 0), __FILE__, __LINE__);
}

std::string QarDocumentFile::Read(const std::string& path)
{
    const OpenFile file(path, O_RDONLY | O_NONBLOCK); // a pipe doesn't wait for its writer
    struct stat status;
    if (file < 0 || fstat(file, &status) != 0) FailWithReason("FileUnreadable");
    if (S_ISDIR(status.st_mode)) FailWithReason("FileUnreadable", EISDIR);
    if (!S_ISREG(status.st_mode)) Fail("FileForeign");

    std::string text(std::min<std::size_t>(status.st_size, 4096), '\0');
    const auto readOn = [&](std::size_t from) {
        while (from < text.size()) {
            const ssize_t length = read(file, text.data() + from, text.size() - from);
            if (length < 0 && errno != EINTR) FailWithReason("FileUnreadable");
            if (length == 0) text.resize(from);
            from += std::max<ssize_t>(length, 0);
        }
    };
    readOn(0);
    if (!text.starts_with(format)) Fail("FileForeign");
    const std::size_t known = text.size();
    text.resize(status.st_size);
    readOn(known);

    int found = 0;
    std::from_chars(text.data() + format.size(), text.data() + text.size(), found);
    if (found > version) Fail("FileNewer", {QarUnicodeString::BuildFromNum(found, "%d")});
    const std::size_t end = text.size() - std::min(text.size(), sumLength);
    if (std::string_view(text).substr(end) != CheckSum(std::string_view(text).substr(0, end))) Fail("FileDamaged");
    text.resize(end);
    return text;
}

void QarDocumentFile::Write(const std::string& path, std::string text)
{
    struct stat former;
    const bool exists = stat(path.c_str(), &former) == 0;
    // A link that can't be followed stays one.
    if (!exists && lstat(path.c_str(), &former) == 0) FailWithReason("FileUnwritable");
    if (exists && !S_ISREG(former.st_mode)) Fail("FileForeign");
    if (exists && access(path.c_str(), W_OK) != 0) FailWithReason("FileUnwritable");

    const fs::path folder = fs::path(path).parent_path();
    uuid_t random; // also in a forked process
    uuid_generate(random);
    char name[UUID_STR_LEN];
    uuid_unparse(random, name);
    const std::string beside = folder / (std::string(".") + name);
    text += CheckSum(text);
    const auto store = [&](int file) {
        if (file < 0) FailWithReason("FileUnwritable");
        if (exists) TakeRights(file, former);
        WriteAll(file, text);
        if (fsync(file) != 0) FailWithReason("FileUnwritable");
    };
    try {
        // It gets a name when it is whole, where the file system can do that: who is killed leaves nothing behind.
        bool isThere = false;
        if (const OpenFile nameless(folder, O_WRONLY | O_TMPFILE); nameless >= 0) {
            store(nameless);
            const std::string source = "/proc/self/fd/" + std::to_string(nameless);
            isThere = linkat(AT_FDCWD, source.c_str(), AT_FDCWD, beside.c_str(), AT_SYMLINK_FOLLOW) == 0;
        }
        if (!isThere) store(OpenFile(beside, O_WRONLY | O_CREAT | O_EXCL));
        if (rename(beside.c_str(), path.c_str()) != 0) FailWithReason("FileUnwritable");
    } catch (...) {
        unlink(beside.c_str());
        throw;
    }
    fsync(OpenFile(folder, O_RDONLY | O_DIRECTORY));
}
