/*
 * Helpers for paths, environment variables and files on top of std::filesystem, POSIX calls and
 * stdio. Paths pass through QarNativePath before the system sees them. QarFCopy and QarAppendLines
 * hold a QarFolderLock on the target's folder until they return, so that their checks and writes
 * are one step for other programs that take the lock. QarReadFile is built on QarFOpen, QarFSize
 * and QarFClose.
 */
#include "QarFiles.h"

#include "QarAscii.h"
#include "QarEnvironment.h"
#include "QarFolderLock.h"
#include "QarOpenFile.h"
#include "QarReplaceFile.h"
#include "QarSizeLimitAsError.h"

#include <algorithm>
#include <filesystem>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>
#include <vector>

namespace fs = std::filesystem;

namespace
{
constexpr int Success = 0, Failure = -1;

// The variable that the text names at its start ("$NAME" or "${NAME}"), and the length of that; 0 when there is none.
std::size_t ReadVariable(std::string_view text, std::string& name)
{
    // For "${HOME}/x" the name runs from 2 to 6 and the length is 7, with both braces; for
    // "$HOME/x" it runs from 1 to 5 and the length is 5. An empty name or a missing "}" gives 0.
    const bool hasBraces = text.size() > 1 && text[1] == '{';
    const std::size_t first = hasBraces ? 2 : 1;
    const std::size_t end = std::find_if_not(text.begin() + first, text.end(), QarIsOfName) - text.begin();
    if (end == first || (hasBraces && (end == text.size() || text[end] != '}'))) return 0;
    name = text.substr(first, end - first);
    return hasBraces ? end + 1 : end;
}
} // namespace

std::string QarNativePath(const QarUnicodeString& path)
{
    std::string text = path.CastToCharPtr();
    std::ranges::replace(text, '\\', '/');
    return text;
}

int QarGetRealPath(const QarUnicodeString& path, QarUnicodeString& realPath)
{
    // Emptied before the path is read, so the two arguments must be different strings.
    realPath = "";
    const fs::path given = QarNativePath(path);
    std::error_code error;
    fs::path found = fs::canonical(given, error);
    // The last name may be missing, so its folder is resolved alone and the name put behind it. If
    // the folder is missing too, the second call sets the error again.
    if (error == std::errc::no_such_file_or_directory && !given.empty()) {
        const fs::path last = given.has_filename() ? given : given.parent_path(); // a folder may end with "/"
        const fs::path folder = last.has_parent_path() ? last.parent_path() : fs::path(".");
        found = fs::canonical(folder, error) / last.filename();
        std::error_code noLink;
        // A link whose target is missing also ends up here. Its target counts from the link's
        // folder, unless it is absolute, and is resolved in turn.
        const fs::path target = fs::read_symlink(found, noLink);
        if (!noLink) return QarGetRealPath((found.parent_path() / target).c_str(), realPath); // nothing is there yet
    }
    if (error) return Failure;
    realPath = found.c_str();
    return Success;
}

QarUnicodeString QarExpandString(const QarUnicodeString& text)
{
    std::string expanded;
    std::string_view rest = text.CastToCharPtr();
    while (!rest.empty()) {
        std::string name;
        const std::size_t length = rest.front() == '$' ? ReadVariable(rest, name) : 0;
        const char* value = length ? QarGetEnv(name.c_str()) : nullptr;
        // At least one character is taken each time, so the loop ends even at a lone "$". An
        // unknown variable is copied as it stands, and an inserted value is not searched for
        // further variables.
        const std::size_t taken = std::max<std::size_t>(length, 1);
        expanded += value ? std::string_view(value) : rest.substr(0, taken);
        rest.remove_prefix(taken);
    }
    return QarUnicodeString(std::string_view(expanded));
}

void QarMakePath(const QarUnicodeString& folder, const QarUnicodeString& name, QarUnicodeString& path)
{
    const int length = folder.GetLengthInChar();
    const char16_t last = folder[length - 1];
    const bool needsSlash = length && last != '/' && last != '\\';
    path = folder + (needsSlash ? "/" : "") + name;
}

int QarFileAccess(const QarUnicodeString& path, int mode, int) { return access(QarNativePath(path).c_str(), mode); }

bool QarLacksRightToRead(const QarUnicodeString& path)
{
    const std::string native = QarNativePath(path);
    // A missing file fails with another error number and gives false.
    return access(native.c_str(), R_OK) != 0 && errno == EACCES;
}

int QarFileStat(const QarUnicodeString& path, std::int64_t& modified)
{
    struct stat status;
    if (stat(QarNativePath(path).c_str(), &status) != 0) return Failure;
    modified = status.st_mtime;
    return Success;
}

int QarCreateDirectory(const QarUnicodeString& path)
{
    std::error_code error;
    fs::create_directory(QarNativePath(path), error);
    // The state afterwards decides, not the call above: a folder that was there already, or that
    // another program has just made, is a success, while a file of that name is a failure.
    return fs::is_directory(QarNativePath(path), error) ? Success : Failure;
}

int QarFCopy(const QarUnicodeString& from, const QarUnicodeString& to, int overwrite)
{
    // Locked before the check for an existing file, so that no other program that takes the lock
    // can create it between check and replacement.
    const QarFolderLock folder(to);
    std::string content;
    if (!overwrite && QarFileAccess(to, 0) == 0) return Failure;
    if (QarReadFile(from, content) != Success) return Failure;
    return QarReplaceFile(QarNativePath(to), content, QarNativePath(from)) == 0 ? Success : Failure;
}

int QarReadFile(const QarUnicodeString& path, std::string& content)
{
    std::error_code error;
    if (!fs::is_regular_file(QarNativePath(path), error)) return Failure; // a pipe waits for its writer
    const std::unique_ptr<FILE, int (*)(FILE*)> file(QarFOpen(path, "rb"), &QarFClose);
    if (!file) return Failure;
    content.resize(QarFSize(file.get()));
    // A file that became shorter after its size was taken yields too few bytes, and the part that
    // was read is dropped.
    if (std::fread(content.data(), 1, content.size(), file.get()) == content.size()) return Success;
    content.clear();
    return Failure;
}

int QarAppendLines(const QarUnicodeString& path, std::string_view lines)
{
    const QarFolderLock folder(path);
    const QarSizeLimitAsError limit;
    const QarOpenFile file(QarNativePath(path), O_RDWR | O_APPEND | O_CREAT);
    struct stat status;
    if (file < 0 || fstat(file, &status) != 0) return Failure;
    // Stands for an empty file, which needs no line end first. If the file holds "a", adding "b\n"
    // writes "\nb\n".
    char last = '\n';
    if (status.st_size && pread(file, &last, 1, status.st_size - 1) != 1) return Failure;
    const std::string added = std::string(last == '\n' ? "" : "\n").append(lines);
    // At once: who is killed leaves no part of a line.
    if (write(file, added.data(), added.size()) == static_cast<ssize_t>(added.size())) return Success;
    // After a partial write the file is cut back to its size before the call.
    return ftruncate(file, status.st_size), Failure;
}

// Removes a link itself, not its target, and fails for a folder.
int QarDeleteFile(const QarUnicodeString& path) { return unlink(QarNativePath(path).c_str()); }

int QarSetWriteMode(const QarUnicodeString& path)
{
    std::error_code error;
    fs::permissions(QarNativePath(path), fs::perms::owner_write, fs::perm_options::add, error);
    return error ? Failure : Success;
}

int QarListFolder(const QarUnicodeString& folder, QarListValQarUnicodeString& names)
{
    std::error_code error;
    std::vector<std::string> found;
    for (fs::directory_iterator entry(QarNativePath(folder), error), end; !error && entry != end;
         entry.increment(error))
        found.push_back(entry->path().filename());
    // The system gives the entries in no particular order. After an error midway, the names found
    // so far are still handed over, along with the failure.
    std::ranges::sort(found);
    names.RemoveAll();
    for (const std::string& name : found) names.Append(name.c_str());
    return error ? Failure : Success;
}

FILE* QarFOpen(const QarUnicodeString& path, const char* mode)
{
    std::error_code error;
    if (fs::is_directory(QarNativePath(path), error)) return nullptr; // can be opened for reading, but not read
    return std::fopen(QarNativePath(path).c_str(), mode);
}

int QarFWrite(const void* bytes, int length, FILE* file)
{
    const QarSizeLimitAsError limit;
    // A negative length would turn into a huge unsigned one, so it counts as 0.
    return static_cast<int>(std::fwrite(bytes, 1, std::max(length, 0), file));
}

int QarFRead(void* bytes, int length, FILE* file)
{
    return static_cast<int>(std::fread(bytes, 1, std::max(length, 0), file));
}

std::int64_t QarFSize(FILE* file)
{
    const QarSizeLimitAsError limit;
    // Bytes still in the stdio buffer would be missing from the size that fstat tells.
    std::fflush(file);
    struct stat status;
    return fstat(fileno(file), &status) == 0 ? status.st_size : Failure;
}

int QarFClose(FILE* file)
{
    const QarSizeLimitAsError limit;
    // Closing writes out the buffer, so a full disk may show only here. The handle is gone even
    // after a failure.
    return std::fclose(file) == 0 ? Success : Failure;
}
