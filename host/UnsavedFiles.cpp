/*
 * Keeps a document and its unsaved copies in one family of names. Both functions turn the given
 * path into the real one and cut an ending such as .unsaved-2 from the name, so box.qar and
 * box.qar.unsaved-2 lead to the same result. One then builds the name with the plain ending,
 * without looking whether it is taken. The other searches the folder and warns of each copy found.
 */
#include "UnsavedFiles.h"

#include "CalledProgram.h"
#include "ParameterText.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "Warn.h"

#include <algorithm>
#include <filesystem>
#include <regex>
#include <vector>

namespace fs = std::filesystem;

namespace
{
constexpr const char* ending = ".unsaved";

// "box.qar" for "box.qar.unsaved-2", too.
std::string NameOfDocument(const fs::path& file)
{
    static const std::regex end(std::string("\\") + ending + "(-[0-9]+)?$");
    return std::regex_replace(file.filename().string(), end, "");
}

fs::path RealPath(const QarUnicodeString& document) { return QarFileId::RealPath(document).CastToCharPtr(); }

// In the order of their numbers.
std::vector<fs::path> FindUnsaved(const fs::path& document)
{
    const std::string name = NameOfDocument(document);
    const auto isUnsaved = [&](const fs::directory_entry& entry) {
        const fs::path file = entry.path().filename();
        std::error_code error;
        // The second test refuses box.qar.unsaved-old, from which nothing is cut. Links aren't
        // followed, so a link with such a name is left out.
        return file.string().starts_with(name + ending) && NameOfDocument(file) == name && entry.path() != document &&
               entry.symlink_status(error).type() == fs::file_type::regular;
    };
    std::vector<fs::path> found;
    std::error_code error;
    for (fs::directory_iterator entry(document.parent_path(), error), end; !error && entry != end;
         entry.increment(error))
        if (isUnsaved(*entry)) found.push_back(*entry);
    // Length counts before text, so that .unsaved-9 comes before .unsaved-10.
    std::ranges::sort(found, {}, [](const fs::path& file) { return std::pair(file.native().size(), file.native()); });
    return found;
}
} // namespace

QarUnicodeString PlaceForUnsaved(const QarUnicodeString& document)
{
    const fs::path file = RealPath(document);
    return (file.parent_path() / (NameOfDocument(file) + ending)).c_str();
}

void TellOfUnsaved(const QarUnicodeString& document)
{
    for (const fs::path& file : FindUnsaved(RealPath(document))) {
        const fs::path beside = fs::path(QarNativePath(document)).replace_filename(file.filename());
        std::error_code error; // the document may be a link to another folder
        // When the comparison fails, this is false and the real path is shown.
        const QarUnicodeString shown = (fs::equivalent(beside, file, error) ? beside : file).c_str();
        Warn(InQuotes(shown) + " keeps changes that weren't saved, until you delete it; it opens with " +
             CalledProgram() + " --document " + AsWord(shown));
    }
}
