/*
 * Exports the cells of a sheet, as they are shown, to a new or existing file. The work is done on
 * a draft: ExportContentToFile makes a temporary folder, WriteNewFile creates a second sheet there
 * and fills it through CopyCells, and the finished file is read back into memory. Its bytes then
 * replace the target under a lock. Until that last step the target is merely tested for access, so
 * a failure before it leaves the target as it was.
 */
#include "QarZebSheet.h"

#include "LifeCycleObject.h"
#include "QarFileId.h"
#include "QarFiles.h"
#include "QarFolderLock.h"
#include "QarIZebRelationFactory.h"
#include "QarLinkableNames.h"
#include "QarReplaceFile.h"
#include "QarZebSheetKind.h"

#include <cstdlib>
#include <filesystem>
#include <string>

// The content of a sheet as a new file.

namespace
{
namespace fs = std::filesystem;

// A folder for a file that isn't whole yet.
class DraftFolder
{
  public:
    DraftFolder() : path_(fs::temp_directory_path() / "sheet-XXXXXX")
    {
        // mkdtemp writes the real name over the X's in place. If it fails, the empty path makes
        // File return an empty name, which ends the export, and the destructor has nothing to
        // remove.
        if (!mkdtemp(path_.data())) path_.clear();
    }
    DraftFolder(const DraftFolder&) = delete;
    ~DraftFolder()
    {
        // With an error code, remove_all reports a failure there instead of throwing out of the
        // destructor.
        std::error_code ignored;
        if (!path_.empty()) fs::remove_all(path_, ignored);
    }

    // With the ending of the target, which decides the kind of the sheet.
    QarUnicodeString File(const QarUnicodeString& target) const
    {
        return path_.empty() ? QarUnicodeString() : QarUnicodeString(path_) + "/sheet." + GetFileExtensionName(target);
    }

  private:
    std::string path_;
};

// Its container keeps no history: an export is no change of the sheet's document.
QarIZebSheet_var MakeSheet(const QarUnicodeString& path)
{
    const _SEQUENCE_octet name = GetDocumentLinkableName("Literals.feat", "feat");
    const QarInit_var catalog = QarTake(QarBindInterface_B(name, IID_QarInit, nullptr));
    const QarIZebRelationFactory_var factory = QarTake(catalog->GetRootContainer(QarIContainer::ClassName()));
    return factory ? factory->CreateSheet(path, QarZebSheetKind::ByFile) : QarIZebSheet_var();
}

// As they are shown: the new file has no number formats.
bool CopyCells(QarZebSheet& from, QarIZebSheet& to)
{
    const int rows = from.Rows(), columns = from.Columns();
    const auto flag = [](bool is) { return is ? QarZeb::True : QarZeb::False; };
    // Text sheets are written by whole lines, and a line is a column when the sheet isn't
    // vertical: 3 rows and 2 columns then give 2 lines of 3 cells.
    if (const QarIZebTextSheet_var text = &to) {
        const bool isVertical = from.GetOrientation();
        const int lines = isVertical ? rows : columns, width = isVertical ? columns : rows;
        for (int line = 1; line <= lines; ++line) {
            QarListValQarUnicodeString cells;
            for (int i = 1; i <= width; ++i)
                cells.Append(isVertical ? from.CellAsShown(line, i) : from.CellAsShown(i, line));
            if (!text->AddRow(cells, flag(line == 1), flag(line == lines))) return false;
        }
        return true;
    }
    for (int row = 1; row <= rows; ++row)
        for (int column = 1; column <= columns; ++column)
            if (!to.SetCell(row, column, from.CellAsShown(row, column), flag(row == 1 && column == 1),
                            flag(row == rows && column == columns)))
                return false;
    return true;
}
} // namespace

bool QarZebSheet::WriteNewFile(const QarUnicodeString& path)
{
    const QarIZebSheet_var sheet = MakeSheet(path);
    if (!sheet) return false;
    bool isReady = true;
    const QarIZebOleSheet_var own = this, other = sheet;
    if (other && own && own->GetSheetIndex() > 1) {
        other->SetSheetIndex(own->GetSheetIndex());
        isReady = other->CreateSourceFile(path); // once more, now with as many sheets
    }
    sheet->SetOrientation(GetOrientation());
    const bool isWritten = isReady && CopyCells(*this, *sheet);
    if (!isWritten) QarCast<QarZebSheet>(sheet->GetImpl())->ForceClose();
    // The new sheet is deleted after success and failure alike, and before the caller reads the
    // file that it wrote.
    QarDelete(sheet);
    return isWritten;
}

HRESULT QarZebSheet::ExportContentToFile(const QarUnicodeString& path, int overwrite)
{
    constexpr int exists = 0, writable = 2, readable = 4;
    const auto allows = [&](int mode) { return SUCCEEDED(QarFileAccess(path, mode)); };
    // A path that is free may be written. An existing file needs overwrite to be exactly 1, and
    // both read and write access.
    const auto mayWrite = [&] { return !allows(exists) || (overwrite == 1 && allows(readable) && allows(writable)); };
    if (!path.GetLengthInChar() || !mayWrite()) return E_FAIL;

    const DraftFolder folder;
    const QarUnicodeString draft = folder.File(path);
    std::string content;
    if (!draft.GetLengthInChar() || !WriteNewFile(draft) || FAILED(QarReadFile(draft, content))) return E_FAIL;
    // Locked this late, the folder isn't held during the slow work on the draft.
    const QarFolderLock target(path);
    if (!mayWrite()) return E_FAIL; // others may have made it meanwhile
    return QarReplaceFile(QarFileId::RealPath(path).CastToCharPtr(), content) == 0 ? S_OK : E_FAIL;
}
