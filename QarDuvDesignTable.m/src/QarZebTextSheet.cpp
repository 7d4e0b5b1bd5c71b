#include "QarZebTextSheet.h"

#include "QarApplicationFrame.h"
#include "QarDocumentFile.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarFolderLock.h"
#include "QarIsUtf8.h"
#include "QarLinkableNames.h"
#include "QarMsgCatalog.h"
#include "QarNesting.h"
#include "QarReplaceFile.h"
#include "QarSpecObject.h"
#include "QarStoredPlace.h"
#include "QarTextEditorLauncher.h"
#include "QarUserStop.h"
#include "QarZebFindSplitCell.h"
#include "QarZebSpecKeys.h"

#include <algorithm>
#include <functional>
#include <utility>

QAR_EXTENSION(QarZebTextSheet, "DTTextSheet");

// The file is handled as bytes, so that cells that nobody changes stay as they are, whatever their encoding.

namespace
{
constexpr char tab = '\t', lineEnd = '\n', quote = '"';

// Why a file has no lines of cells: the key of a message, or null.
const char* WhyNoText(std::string_view file)
{
    if (QarIsUtf16(file)) return "Utf16";
    if (QarDocumentFile::BeginsDocument(file)) return "Document";
    return file.find('\0') == file.npos ? nullptr : "NotText";
}

// Some programs end lines with a carriage return alone, which may also stand in a cell.
bool HasMacLines(std::string_view text) { return text.find(lineEnd) == text.npos && text.find('\r') < text.size() - 1; }

// What stands before the mark. The rest begins after it.
std::string_view TakeUntil(char mark, std::string_view& rest)
{
    const std::size_t end = std::min(rest.find(mark), rest.size());
    const std::string_view taken = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return taken;
}

std::string_view TakeLine(std::string_view& rest)
{
    const std::size_t former = rest.size();
    std::string_view line = TakeUntil(lineEnd, rest);
    const bool isEnded = line.size() + rest.size() < former;
    if (isEnded && line.ends_with('\r')) line.remove_suffix(1);
    return line;
}

// Spreadsheet programs put a cell with quotes, commas or spaces in quotes, and double those in it: "1/2"" NPT". What
// they wouldn't have written stays as it is.
QarUnicodeString ReadCell(std::string_view cell)
{
    if (cell.size() < 2 || !cell.starts_with(quote) || !cell.ends_with(quote)) return QarUnicodeString(cell);
    const std::string_view inside = cell.substr(1, cell.size() - 2);
    if (inside.find_first_of("\", ") == inside.npos) return QarUnicodeString(cell);
    std::string text;
    for (std::size_t i = 0; i < inside.size(); ++i) {
        if (inside[i] == quote && !inside.substr(++i).starts_with(quote)) return QarUnicodeString(cell);
        text += inside[i];
    }
    return QarUnicodeString(text);
}

// Puts a text in quotes only if it begins with one: spreadsheet programs and ReadCell would take that for a mark.
std::string WriteCell(const QarUnicodeString& cell)
{
    const std::string_view text = QarBytesOf(cell);
    const std::size_t first = text.find_first_not_of(' ');
    if (first == text.npos || text[first] != quote) return std::string(text);
    std::string written(1, quote);
    for (const char each : text) written.append(each == quote ? 2 : 1, each);
    return written + quote;
}

bool IsAscii(std::string_view text)
{
    return std::ranges::all_of(text, [](unsigned char byte) { return byte < 0x80; });
}

// Why the file would have letters such as "ä" in two encodings; empty when it wouldn't. A text that was read from a
// file in another encoding still has the bytes of that.
QarUnicodeString WhyLettersDiffer(std::string_view file, const QarUnicodeString& cell)
{
    const std::string_view text = QarBytesOf(cell);
    if (IsAscii(text) || IsAscii(file) || QarIsUtf8(text) == QarIsUtf8(file)) return {};
    return QarGetNlsString("QarZebTextSheet", QarIsUtf8(text) ? "LettersForUtf8" : "MisreadText", {cell});
}

// Most cells of a table are like others: these share their text, which saves time and memory.
class CellTexts
{
  public:
    explicit CellTexts(std::size_t bytes) : last_(std::clamp<std::size_t>(bytes / 4, 1, 1 << 14)) {}

    QarUnicodeString Get(std::string_view text)
    {
        if (text.empty()) return {};
        auto& [known, cell] = last_[std::hash<std::string_view>()(text) % last_.size()];
        if (known != text) {
            known = text;
            cell = ReadCell(text);
            QarZebSheet::ReadTruthValue(cell);
        }
        return cell;
    }

  private:
    std::vector<std::pair<std::string_view, QarUnicodeString>> last_;
};

// Replaces a cell of a line. Lines and cells that are missing before it are added empty.
void ReplaceCell(std::string& text, int line, int cell, std::string_view value)
{
    std::size_t begin = text.size() - QarWithoutMark(text).size();
    const auto findOrMakeEnd = [&] {
        const std::size_t end = text.find(lineEnd, begin);
        if (end != std::string::npos) return end;
        text += lineEnd;
        return text.size() - 1;
    };
    for (int i = 1; i < line; ++i) begin = findOrMakeEnd() + 1;
    std::size_t end = findOrMakeEnd();
    for (int i = 1; i < cell; ++i) {
        const std::size_t next = std::string_view(text).substr(0, end).find(tab, begin);
        if (next == std::string::npos) {
            if (end > begin && text[end - 1] == '\r') text.erase(--end, 1);
            text.insert(end, cell - i, tab);
            end += cell - i;
            begin = end;
            break;
        }
        begin = next + 1;
    }
    const std::size_t next = std::string_view(text).substr(0, end).find(tab, begin);
    text.replace(begin, std::min(next, end) - begin, value);
}
} // namespace

// Reading

bool QarZebTextSheet::ReadFile(std::string& content)
{
    return SUCCEEDED(QarReadFile(ReadablePath(), content)) && !WhyNoText(content);
}

QarZeb::Boolean QarZebTextSheet::InitSource(unsigned char)
{
    const bool isRead = ReadFile(source_);
    const char* fault = WhyNoText(source_);
    if (!fault && HasMacLines(source_)) fault = "MacLines";
    const bool isUtf8 = QarIsUtf8(source_);
    source_.erase(0, source_.size() - QarWithoutMark(source_).size());
    splitLine_ = fault ? 0 : QarZebFindSplitCell(source_);
    if (fault)
        TellOfFile(fault, "E");
    else
        WarnOfContent(isUtf8);
    GoToFirstLine();
    return isRead && !fault ? QarZeb::True : QarZeb::False;
}

// Once for each content. The file is read all the same: perhaps nobody needs what is read wrong.
void QarZebTextSheet::WarnOfContent(bool isUtf8)
{
    QarUnicodeString digest;
    if ((isUtf8 && !splitLine_) || !HasFileContentChanged(digest)) return;
    if (!isUtf8) TellOfFile("NotUtf8", "W");
    if (splitLine_) TellOfFile("SplitCell", "W", QarNumberText(splitLine_));
}

void QarZebTextSheet::TellOfFile(const char* key, const char* kind, const QarUnicodeString& detail) const
{
    Tell(QarGetNlsString("QarZebTextSheet", key, {detail}), key, kind);
}

void QarZebTextSheet::UnInitSource() { std::string().swap(source_); }

void QarZebTextSheet::GoToFirstLine()
{
    rest_ = source_;
    line_ = 1;
}

// Callers go from line to line, so the search goes on from the last one.
QarUnicodeString QarZebTextSheet::SourceCell(int line, int cell)
{
    if (line < line_) GoToFirstLine();
    for (; line_ < line; ++line_) TakeLine(rest_);
    std::string_view rest = rest_, cells = TakeLine(rest);
    for (int i = 1; i < cell && !cells.empty(); ++i) TakeUntil(tab, cells);
    return ReadCell(TakeUntil(tab, cells));
}

QarZebSheet::Table QarZebTextSheet::ReadSource(int minWidth, int minLines)
{
    Table table;
    CellTexts texts(source_.size());
    std::string_view rest = source_;
    std::string_view names = TakeLine(rest);
    bool hasNames = false;
    for (; !names.empty() || table.width < minWidth; ++table.width) {
        const std::string_view name = TakeUntil(tab, names);
        if (name.empty() && table.width >= minWidth) break;
        hasNames |= !name.empty();
        table.cells.Append(1, table.width + 1, texts.Get(name));
    }
    if (!hasNames && minLines <= 0) return {};
    table.isCut = names.find_first_not_of(tab) != std::string_view::npos;
    for (table.lines = 1;; ++table.lines) {
        QarUserStop::Obey();
        std::string_view line = TakeLine(rest);
        const bool isEmpty = line.substr(0, table.width).find_first_not_of(tab) == std::string_view::npos;
        if (isEmpty && table.lines >= minLines) return table;
        for (int cell = 1; cell <= table.width && !line.empty(); ++cell)
            table.cells.Append(table.lines + 1, cell, texts.Get(TakeUntil(tab, line)));
    }
}

QarUnicodeString QarZebTextSheet::ReadStored(const QarUnicodeString& text) const { return ReadCell(QarBytesOf(text)); }

int QarZebTextSheet::LastSourceLine()
{
    const std::size_t last = source_.find_last_not_of("\t\r\n");
    if (last == std::string::npos) return 0;
    return static_cast<int>(std::ranges::count(std::string_view(source_).substr(0, last), lineEnd)) + 1;
}

HRESULT QarZebTextSheet::ComputeFileRowsNb(int& lines)
{
    std::string text;
    if (!GetOrientation() || !ReadFile(text)) return E_FAIL;
    const bool isLastOpen = !text.empty() && !text.ends_with(lineEnd);
    lines = static_cast<int>(std::ranges::count(text, lineEnd)) + isLastOpen;
    return S_OK;
}

// Writing. The file isn't watched meanwhile, and what was written here counts as known.

// Other programs end a line at a carriage return, too.
bool QarZebTextSheet::CanHold(const QarUnicodeString& cell)
{
    return QarBytesOf(cell).find_first_of("\t\r\n") == std::string_view::npos;
}

QarUnicodeString QarZebTextSheet::WhyLettersDiffer(const QarListValQarUnicodeString& cells)
{
    std::string file;
    if (std::ranges::all_of(cells, IsAscii, &QarBytesOf) || !ReadFile(file)) return {};
    for (const QarUnicodeString& cell : cells)
        if (const QarUnicodeString reason = ::WhyLettersDiffer(file, cell); reason.GetLengthInChar()) return reason;
    return {};
}

QarZeb::Boolean QarZebTextSheet::SetCell(int row, int column, const QarUnicodeString& value, QarZeb::Boolean,
                                         QarZeb::Boolean)
{
    std::string text;
    if (row < 1 || column < 1 || row > mostCells || column > mostCells || !CanHold(value)) return QarZeb::False;
    const QarFolderLock folder(GetSourceFilePath());
    if (!ReadFile(text)) return QarZeb::False;
    const auto [line, cell] = LineAndCell(row, column);
    if (const QarUnicodeString reason = ::WhyLettersDiffer(text, value); reason.GetLengthInChar()) {
        Tell(reason, "", "E");
        return QarZeb::False;
    }
    ReplaceCell(text, line, cell, WriteCell(value));
    return WriteFile(text) ? QarZeb::True : QarZeb::False;
}

QarZeb::Boolean QarZebTextSheet::AddRow(QarListValQarUnicodeString& cells, QarZeb::Boolean stopWatch,
                                        QarZeb::Boolean resumeWatch)
{
    const bool mayWrite = !stopWatch || MayWrite(); // asked once for a series
    if (stopWatch) DeactivateFileModifNotif();
    std::string line;
    const QarUnicodeString file = GetSourceFile();
    const bool isThere = QarFileAccess(file, 0) == 0; // a row would become the names of a new file
    const bool isWritten = isThere && mayWrite && !WhyLettersDiffer(cells).GetLengthInChar() &&
                           AppendLine(cells, line) && SUCCEEDED(QarAppendLines(file, line));
    if (isWritten) ForceRowsNb(Copy().lines + 1);
    if (resumeWatch || !isWritten) ResumeWatch(isWritten); // a series may end with a failure
    return isWritten ? QarZeb::True : QarZeb::False;
}

bool QarZebTextSheet::AppendLine(const QarListValQarUnicodeString& cells, std::string& content)
{
    if (!cells.Size() || !std::ranges::all_of(cells, CanHold)) return false;
    for (const QarUnicodeString& cell : cells) content.append(WriteCell(cell)) += tab;
    content.back() = lineEnd;
    return true;
}

bool QarZebTextSheet::WriteFile(const std::string& content)
{
    if (!MayWrite()) return false;
    DeactivateFileModifNotif();
    const bool isWritten = QarReplaceFile(GetSourceFile().CastToCharPtr(), content) == 0;
    ResumeWatch(isWritten);
    return isWritten;
}

void QarZebTextSheet::ResumeWatch(bool isWritten)
{
    if (isWritten) NoteOwnWrite();
    ActivateFileModifNotif();
}

// The file

QarUnicodeString QarZebTextSheet::GetSourceFilePath()
{
    if (isPathCached_ || !feature_) return sourcePath_;
    QarUnicodeString unused, path;
    QarFindDocId(feature_->GetOctets(QARZEB_SPECKEY_filepath), unused, path, feature_->GetDocument());
    QarStoredPlace::Keep(*feature_, *QARZEB_SPECKEY_filepath, path);
    SetFoundPath(path);
    return path;
}

QarUnicodeString QarZebTextSheet::GetSourceFile() { return QarFileId::RealPath(GetSourceFilePath()); }

void QarZebTextSheet::SetSourceFilePath(const QarUnicodeString& path)
{
    SetSourcePath(path);
    if (!feature_) return;
    if (!path.GetLengthInChar()) {
        feature_->ClearValue(QARZEB_SPECKEY_filepath);
        DeactivateFileModifNotif();
        return;
    }
    feature_->SetOctets(QARZEB_SPECKEY_filepath, GetDocumentLinkableName(path, "QarUnloadable"));
    SourceWasAssigned();
    ActivateFileModifNotif();
}

QarZeb::Boolean QarZebTextSheet::ChangeSourceFile(const QarUnicodeString& path)
{
    SetSourceFilePath(path);
    return QarZeb::True;
}

QarZeb::Boolean QarZebTextSheet::CreateSourceFile(const QarUnicodeString& path)
{
    if (QarReplaceFile(QarFileId::RealPath(path).CastToCharPtr(), {}) != 0) return QarZeb::False;
    return ChangeSourceFile(path);
}

HRESULT QarZebTextSheet::LaunchEditor()
{
    const QarUnicodeString file = GetSourceFile();
    if (!QarApplicationFrame::GetFrame() || !file.GetLengthInChar()) return E_FAIL;
    const QarNesting editing(DuringSheetEdition_);
    return QarTextEditorLauncher::Launch(file);
}
