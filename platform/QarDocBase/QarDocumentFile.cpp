/*
 * Reads and writes the text that holds a document, guarded by a check sum in its last line. Read
 * refuses what isn't a regular file, begins otherwise, has a higher version or a wrong sum, and
 * gives the text without the sum. Write and WriteNew take such a text and append the sum
 * themselves. A fingerprint is the computed sum followed by the stored one, so Read finds damage
 * by comparing its halves.
 */
#include "QarDocumentFile.h"

#include "QarError.h"
#include "QarFiles.h"
#include "QarMsgCatalog.h"
#include "QarOpenFile.h"
#include "QarReplaceFile.h"

#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <sys/stat.h>
#include <unistd.h>
#include <xxhash.h>

namespace
{
constexpr std::string_view format = "QarDocument ";
constexpr std::size_t sumLength = 17; // with the end of the line

// The default argument is evaluated at each call, so errno is taken before anything in here can
// change it.
[[noreturn]] void FailWithReason(const char* key, int reason = errno)
{
    QarDocumentFile::Fail(key, {std::strerror(reason)});
}

std::string CheckSum(std::string_view text)
{
    // One more for the zero with which snprintf ends the text.
    char line[sumLength + 1];
    std::snprintf(line, sizeof line, "%016llx\n", static_cast<unsigned long long>(XXH64(text.data(), text.size(), 0)));
    return line;
}

// The sum that the file should have, and the one that it has.
std::string FingerprintOf(std::string_view file)
{
    // A file shorter than a sum gives 0: the sum of nothing, then the whole file. That second half
    // has fewer than 17 characters and can't match.
    const std::size_t end = file.size() - std::min(file.size(), sumLength);
    return CheckSum(file.substr(0, end)).append(file.substr(end));
}

// As long as the format's name. Empty when there is nothing to read.
std::string StartOf(const std::string& path)
{
    const QarOpenFile file(path, O_RDONLY | O_NONBLOCK);
    std::string start(format.size(), '\0');
    const ssize_t length = file < 0 ? 0 : read(file, start.data(), start.size());
    start.resize(std::max<ssize_t>(length, 0));
    return start;
}
} // namespace

void QarDocumentFile::Fail(const char* key, std::initializer_list<QarUnicodeString> parameters)
{
    QarError::Throw((new QarError)->Setup(QarGetNlsString("QarFeatStore", key, parameters), 0));
}

QarDocumentFile::Content QarDocumentFile::Read(const std::string& path)
{
    const QarOpenFile file(path, O_RDONLY | O_NONBLOCK); // a pipe doesn't wait for its writer
    struct stat status;
    if (file < 0 || fstat(file, &status) != 0) FailWithReason("FileUnreadable");
    if (S_ISDIR(status.st_mode)) FailWithReason("FileUnreadable", EISDIR);
    if (!S_ISREG(status.st_mode)) Fail("FileForeign");

    // At most 4096 bytes at first, so a large file of another kind is refused before room for all
    // of it is taken.
    std::string text(std::min<std::size_t>(status.st_size, 4096), '\0');
    const auto readOn = [&](std::size_t from) {
        while (from < text.size()) {
            const ssize_t length = read(file, text.data() + from, text.size() - from);
            if (length < 0 && errno != EINTR) FailWithReason("FileUnreadable");
            // The file has become shorter since fstat. Cutting the text here also ends the loop.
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
    // Comes before the sum, so that a newer format is reported as such even if it forms its sum
    // otherwise.
    if (found > version) Fail("FileNewer", {QarNumberText(found)});
    const std::string fingerprint = FingerprintOf(text);
    if (fingerprint.substr(0, sumLength) != fingerprint.substr(sumLength)) Fail("FileDamaged");
    // Equal halves mean that the last 17 characters are there.
    text.resize(text.size() - sumLength);
    return {std::move(text), fingerprint};
}

std::string QarDocumentFile::Fingerprint(const std::string& path)
{
    std::string file;
    return QarReadFile(path.c_str(), file) == 0 ? FingerprintOf(file) : "";
}

bool QarDocumentFile::IsDocument(const std::string& path) { return BeginsDocument(StartOf(path)); }
bool QarDocumentFile::BeginsDocument(std::string_view text) { return text.starts_with(format); }

void QarDocumentFile::RequireNoOtherKind(const std::string& path)
{
    const std::string start = StartOf(path);
    // A file of 5 bytes gives a start of 5 characters, which can't equal the 12 of the format.
    if (!start.empty() && start != format) Fail("FileOfOtherKind");
}

std::string QarDocumentFile::Write(const std::string& path, std::string text)
{
    struct stat former;
    if (stat(path.c_str(), &former) == 0 && !S_ISREG(former.st_mode)) Fail("FileForeign");
    const std::string sum = CheckSum(text);
    if (const int reason = QarReplaceFile(path, text += sum)) FailWithReason("FileUnwritable", reason);
    // What Fingerprint would give for the new file, as computed and stored sum are the same.
    return sum + sum;
}

void QarDocumentFile::WriteNew(const std::string& path, std::string text, const std::string& source)
{
    text += CheckSum(text);
    int reason = QarMakeFile(path, text, source);
    // Only a taken name leads to another try: after a.qar come a.qar-2 and a.qar-3.
    for (int number = 2; reason == EEXIST; ++number)
        reason = QarMakeFile(path + "-" + std::to_string(number), text, source);
    if (reason) FailWithReason("FileUnwritable", reason);
}
