/*
 * Tells from the first and last bytes, and sometimes the whole content, whether a file can be an
 * .xlsx workbook, and otherwise throws an error that names what it is. The checks run from the
 * most specific signature to the vaguest, and each refusal throws, so later checks may rely on the
 * earlier ones.
 */
#include "FileFormat.h"

#include "QarIsUtf8.h"
#include "WorkbookError.h"

#include <algorithm>

namespace
{
constexpr std::string_view formerOffice = "\xD0\xCF\x11\xE0", wideMark = "\xFF\xFE",
                           openDocument = "mimetypeapplication/vnd.oasis.opendocument.spreadsheet";

// Texts in such a file are UTF-16.
bool HasWideText(std::string_view bytes, std::string_view text)
{
    std::string wide;
    // Low byte first, as the text is searched for in raw bytes.
    for (const char c : text) wide.append({c, '\0'});
    return bytes.find(wide) != bytes.npos;
}

bool IsMarkup(std::string_view text)
{
    text = QarWithoutMark(text);
    const std::size_t first = text.find_first_not_of(" \t\r\n");
    return first != text.npos && text[first] == '<';
}

bool IsText(std::string_view bytes)
{
    // Bytes from 0x80 on pass too, so text in any 8-bit encoding or UTF-8 counts.
    const auto isLetterOrSpace = [](unsigned char c) { return c >= ' ' || (c >= '\t' && c <= '\r'); };
    return bytes.starts_with(wideMark) || std::ranges::all_of(bytes, isLetterOrSpace);
}

// An archive ends with a record, which only a comment may follow.
bool HasEnd(std::string_view archive)
{
    constexpr std::size_t record = 22, longestComment = 0xFFFF;
    const std::string_view last = archive.substr(archive.size() - std::min(archive.size(), record + longestComment));
    // The search runs backwards over the longest possible tail, 22 + 65535 bytes, and a record cut
    // short doesn't count.
    const std::size_t start = last.rfind("PK\5\6");
    return start != last.npos && last.size() - start >= record;
}
} // namespace

void CheckFileFormat(std::string_view bytes)
{
    if (bytes.empty()) throw WorkbookError("The file is empty. Copy or save the workbook again.");
    if (bytes.starts_with(formerOffice)) {
        // An encrypted workbook is kept in the same kind of container as an .xls file, so it has
        // to be told apart before that refusal.
        if (HasWideText(bytes, "EncryptedPackage"))
            throw WorkbookError(
                "The workbook has a password. Open it in a spreadsheet program, and save it without one.");
        RefuseFileFormat("an .xls workbook");
    }
    if (bytes.starts_with("PK")) {
        constexpr std::size_t nameOfFirstPart = 30; // which its content follows
        // The limit keeps substr from throwing on a file shorter than 30 bytes.
        if (bytes.substr(std::min(nameOfFirstPart, bytes.size())).starts_with(openDocument))
            RefuseFileFormat("an .ods workbook");
        if (!HasEnd(bytes)) throw WorkbookError("The end of the workbook is missing. Copy or save it again.");
        return;
    }
    // Markup is also plain text, so it has to be tested first.
    if (IsMarkup(bytes)) RefuseFileFormat("a web page or other XML");
    RefuseFileFormat(IsText(bytes) ? "plain text, such as .csv" : "no workbook");
}

void RefuseFileFormat(const std::string& what)
{
    throw WorkbookError("The file is " + what + ". Open it in a spreadsheet program, and save it as .xlsx.");
}
