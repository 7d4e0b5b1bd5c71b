/*
 * Turns what the user writes behind a command into the name of a file, and answers what can be
 * done with that file. Quotes come off first; then names that can't be meant, or can't be reached,
 * end in Refused with advice. The questions to the file system take error codes, so a failure
 * there becomes an answer instead of an exception.
 */
#include "NamedFile.h"

#include "ParameterText.h"
#include "QarFiles.h"
#include "Refused.h"

#include <algorithm>
#include <filesystem>
#include <unistd.h>

namespace fs = std::filesystem;

namespace
{
fs::path Whole(const fs::path& path)
{
    // Works for files that don't exist yet: links are followed as far as the path exists, and the
    // rest is only tidied. In /home, a/../x.qar becomes /home/x.qar.
    std::error_code error;
    return fs::weakly_canonical(fs::absolute(path, error), error);
}

void RequireReachable(const fs::path& path, const QarUnicodeString& file)
{
    // The folder is tried as well, for a new file in it: the file's own path doesn't exist yet and
    // would pass.
    for (const fs::path& written : {path, path.parent_path()}) {
        std::error_code error;
        const fs::path taken = QarNativePath(written.c_str());
        if (written == taken || !fs::exists(written, error) || fs::exists(taken, error)) continue;
        const auto hasBackslash = [](const fs::path& part) { return part.native().find('\\') != std::string::npos; };
        const fs::path culprit = *std::ranges::find_if(written, hasBackslash);
        throw Refused(InQuotes(file) + " can't be reached, since \"\\\" separates folders like \"/\"; rename " +
                      InQuotes(culprit.c_str()));
    }
}
} // namespace

void RequireReachable(const QarUnicodeString& file) { RequireReachable(fs::path(file.CastToCharPtr()), file); }

QarUnicodeString ReadSource(const QarUnicodeString& text)
{
    const QarUnicodeString file = Unquoted(text);
    RequireReachable(Whole(file.CastToCharPtr()), file); // tables and scripts are found by their whole path
    return file;
}

QarUnicodeString ReadTarget(const std::string& command, const QarUnicodeString& text)
{
    const QarUnicodeString file = Unquoted(text);
    const std::u16string_view whole = text.Units();
    const std::size_t end = EndOfWord(whole);
    const bool isPreposition = whole.substr(0, end) == u"as" || whole.substr(0, end) == u"to";
    // Quoted text never counts as a preposition, since its first word begins with the quote. With
    // "as" alone, the advice says FILE in place of a name.
    if (!isPreposition || !IsMissing(file)) return file;
    const QarUnicodeString meant = Trimmed(whole.substr(end));
    throw Refused("write " + AsArgument((command + " ").c_str() + (meant.GetLengthInChar() ? meant : "FILE")) +
                  "; a new file named " + InQuotes(file) + " needs quotes");
}

bool IsMissing(const QarUnicodeString& file)
{
    std::error_code reason;
    return fs::status(QarNativePath(file), reason).type() == fs::file_type::not_found;
}

bool CanBeWritten(const QarUnicodeString& file)
{
    // The whole path is needed for the folder below: a bare x.qar has an empty parent path, for
    // which access fails.
    const fs::path path = Whole(QarNativePath(file));
    std::error_code reason;
    const bool isFree =
        !fs::exists(path, reason) || (fs::is_regular_file(path, reason) && access(path.c_str(), W_OK) == 0);
    return isFree && access(path.parent_path().c_str(), W_OK) == 0;
}

bool IsSameFile(const QarUnicodeString& one, const QarUnicodeString& other)
{
    const fs::path first = QarNativePath(one), second = QarNativePath(other);
    std::error_code error;
    // equivalent also recognizes links to one file, but fails when neither exists. Then the whole
    // paths decide.
    return fs::equivalent(first, second, error) || Whole(first) == Whole(second);
}
