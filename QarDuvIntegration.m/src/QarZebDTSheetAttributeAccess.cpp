#include "QarDocument.h"
#include "QarEnvironment.h"
#include "QarErrorScope.h"
#include "QarFileId.h"
#include "QarIDesignTable.h"
#include "QarIDocId.h"
#include "QarIRedrawEvent.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"
#include "QarZebAttributeAccess.h"
#include "QarZebDesignTable.h"
#include "QarZebKnowledgeInstances.h"
#include "QarZebParmServices.h"
#include "QarZebSheet.h"
#include "QarZebSpecKeys.h"

#include <memory>
#include <string>

// Reads and writes the attributes of sheets.
class QarZebDTSheetAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebDTSheetAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
// Null for what is no sheet.
QarZebSheet* SheetOf(const QarIInstance_var& object)
{
    const QarIZebSheet_var sheet = object;
    return sheet ? QarCast<QarZebSheet>(sheet->GetImpl()) : nullptr;
}

// In copy mode the document has the cells, and the user decides whether they follow the file. False when the source
// can't be read.
bool ReadSource(QarZebSheet& sheet)
{
    if (sheet.CopyMode()) {
        sheet.TellOfChangedFile();
        return true;
    }
    const bool isMissing = sheet.GetSourceStatus() == QarIZebSheet::SourceNotFound;
    QarZebDesignTable* table = sheet.Owner();
    if (!table) return isMissing || sheet.UpdateLocalCopy(0, 0);
    table->Load();
    return isMissing ? table->HasCells() : table->ManageSheetModifications(QarZeb::False) != QarIDesignTable::DTNoSheet;
}

bool BringUpToDate(const QarIInstance_var& object, QarZebSheet& sheet)
{
    auto* instance = QarCast<QarZebDTSheetInstance>(object->GetImpl());
    if (instance && instance->isToBeRefreshed) instance->isToBeRefreshed = !ReadSource(sheet);
    return instance && !instance->isToBeRefreshed;
}

template <auto read>
QarIZebParm_var Read(const QarIInstance_var& object)
{
    QarZebSheet* sheet = SheetOf(object);
    return sheet ? QarAttributeValue(read(*sheet)) : NULL_var;
}

// Reads what depends on the source, and so brings that up to date first.
template <auto read>
QarIZebParm_var ReadCells(const QarIInstance_var& object)
{
    QarZebSheet* sheet = SheetOf(object);
    if (sheet && BringUpToDate(object, *sheet)) return QarAttributeValue(read(*sheet));
    const QarZebDesignTable* table = sheet ? sheet->Owner() : nullptr;
    if (table) table->RaiseUnread(QarErrorScope::Evaluation());
    return NULL_var;
}

HRESULT Take(const QarIValue_var& value, int& number) { return value->AsInteger(number); }
HRESULT Take(const QarIValue_var& value, QarUnicodeString& text) { return value->AsString(text); }

// A value that it has already changes nothing.
template <auto read, auto write>
HRESULT Write(const QarIInstance_var& object, const QarIValue_var& value)
{
    QarZebSheet* sheet = SheetOf(object);
    if (!sheet) return E_FAIL;
    decltype(read(*sheet)) given{};
    const HRESULT status = Take(value, given);
    if (FAILED(status)) return status;
    BringUpToDate(object, *sheet); // before the first change, and not between two that belong together
    if (sheet->IsSheetLinkedWithOptimization() && !sheet->CopyMode()) sheet->SetCopyMode(QarZeb::True);
    if (given == read(*sheet)) return S_OK;
    return write(*sheet, given);
}

// Counts

int ReadRows(QarZebSheet& sheet) { return sheet.GetOrientation() ? sheet.GetRowsNb() : sheet.GetColumnsNb(); }
int ReadColumns(QarZebSheet& sheet) { return sheet.GetOrientation() ? sheet.GetColumnsNb() : sheet.GetRowsNb(); }
HRESULT WriteRows(QarZebSheet& sheet, int rows)
{
    return sheet.GetOrientation() ? sheet.SetRowsNb(rows) : sheet.SetColumnsNb(rows);
}
HRESULT WriteColumns(QarZebSheet& sheet, int columns)
{
    return sheet.GetOrientation() ? sheet.SetColumnsNb(columns) : sheet.SetRowsNb(columns);
}

int ReadOrientation(QarZebSheet& sheet) { return sheet.GetOrientation(); }
HRESULT WriteOrientation(QarZebSheet& sheet, int verticalColumns)
{
    sheet.SetOrientation(verticalColumns);
    return S_OK;
}

// The cells that the document has, as one text: each ends with a tab, or with a line end when it is the last of its
// line in the source.

constexpr char16_t tab = u'\t', lineEnd = u'\n';
constexpr std::u16string_view separators = u"\t\n";

QarUnicodeString ReadSheetCopy(QarZebSheet& sheet)
{
    const std::unique_ptr<QarListValQarUnicodeString> cells(sheet.CopyMode() ? sheet.GetSheetCopy() : nullptr);
    if (!cells) return {};
    const int width = sheet.GetOrientation() ? sheet.Columns() : sheet.Rows();
    std::u16string text;
    for (int i = 1; i <= cells->Size(); ++i) {
        for (const char16_t unit : (*cells)[i].Units())
            text += separators.find(unit) == separators.npos ? unit : u' '; // else one cell would become two
        text += width > 0 && i % width == 0 ? lineEnd : tab;
    }
    return QarUnicodeString(text);
}

HRESULT WriteSheetCopy(QarZebSheet& sheet, const QarUnicodeString& text)
{
    QarListValQarUnicodeString cells;
    std::u16string_view rest = text.Units();
    for (std::size_t end; (end = rest.find_first_of(separators)) != rest.npos; rest.remove_prefix(end + 1))
        cells.Append(QarUnicodeString(rest.substr(0, end)));
    return sheet.SetSheetCopy(cells);
}

int ReadCopyMode(QarZebSheet& sheet) { return sheet.CopyMode() ? 1 : 0; }
HRESULT WriteCopyMode(QarZebSheet& sheet, int mode)
{
    const int wanted = mode == 1;
    if (ReadCopyMode(sheet) == wanted) return S_OK;
    const QarIZebSheet::SourceStatus source = sheet.GetSourceStatus();
    const bool hasSource = source == QarIZebSheet::SourceReadable || source == QarIZebSheet::SourceWritable;
    const bool canKeepCells = sheet.HasCells() || source == QarIZebSheet::SourceNoPath;
    if (!hasSource && !(wanted && canKeepCells)) return E_FAIL; // the cells would be lost
    sheet.SetCopyMode(wanted ? QarZeb::True : QarZeb::False);
    if (!wanted) ReadSource(sheet); // the document's cells may have been edited
    return S_OK;
}

// The source

QarUnicodeString FolderOf(const QarUnicodeString& path)
{
    const std::u16string_view units = path.Units();
    return QarUnicodeString(units.substr(0, units.find_last_of(u"/\\") + 1));
}

// For tests of data management, which moves documents together with their files.
const bool hidesFolders = QarGetEnv("QAR_KHW_MORLAN_TQZ") != nullptr;

QarUnicodeString ReadFilePath(QarZebSheet& sheet)
{
    const QarUnicodeString path = sheet.GetSourceFilePath();
    return hidesFolders ? path.SubString(FolderOf(path).GetLengthInChar(), -1) : path;
}

// The full path: the document has to find the file when it is opened, in whichever folder the host was started.
QarUnicodeString PathFrom(QarZebSheet& sheet, const QarUnicodeString& given)
{
    const QarDocument* document = QarZebParmServices::GetDocument(&sheet);
    QarIDocId* place = document ? document->GetDocId() : nullptr;
    const bool isBeside = hidesFolders && place;
    return QarFileId::RealPath(isBeside ? FolderOf(place->GetPath()) + given
                                        : QarStoredPlace::FindNamed(given, document));
}

HRESULT WriteFilePath(QarZebSheet& sheet, const QarUnicodeString& given)
{
    static const bool breaksLinks = QarGetEnv("BreakSheetInOVM") != nullptr;

    if (sheet.IsSheetLinkedWithOptimization()) return S_OK; // an optimization goes on with its first cells
    if (!given.GetLengthInChar()) {
        if (!breaksLinks) return sheet.ChangeSourceFile({}) ? S_OK : E_FAIL;
        const HRESULT status = sheet.Break();
        QarRedraw(QarISpecObject_var(&sheet));
        return status;
    }
    const QarUnicodeString path = PathFrom(sheet, given);
    if (path == sheet.GetSourceFilePath()) return S_FALSE;
    QarUnicodeString digest;
    if (!sheet.MayTake(path) || FAILED(QarZebSheet::GenerateCheckSum(path, digest)) || !sheet.ChangeSourceFile(path))
        return E_FAIL;
    QarISpecAttrAccess_var(&sheet)->ClearValue(QARZEB_SPECKEY_filedate); // the new file may have the same date
    ReadSource(sheet);
    return S_OK;
}

int ReadIndex(QarZebSheet& sheet)
{
    const QarIZebOleSheet_var workbook = &sheet;
    return workbook ? workbook->GetSheetIndex() : 0;
}
QarIZebParm_var ReadSheetIndex(const QarIInstance_var& object)
{
    return QarIZebOleSheet_var(object) ? Read<&ReadIndex>(object) : NULL_var;
}
HRESULT WriteSheetIndex(QarZebSheet& sheet, int index)
{
    const QarIZebOleSheet_var workbook = &sheet;
    if (!workbook) return E_FAIL;
    const int former = workbook->GetSheetIndex();
    workbook->SetSheetIndex(index);
    if (ReadSource(sheet)) return S_OK;
    workbook->SetSheetIndex(former); // the workbook has no such sheet
    return E_FAIL;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebDTSheetAttributeAccess::GetAttributes() const
{
    static const Attribute attributes[] = {
        {"FilePath", &Read<&ReadFilePath>, &Write<&ReadFilePath, &WriteFilePath>, true},
        {"RowsNb", &ReadCells<&ReadRows>, &Write<&ReadRows, &WriteRows>, true},
        {"ColumnsNb", &ReadCells<&ReadColumns>, &Write<&ReadColumns, &WriteColumns>, true},
        {"SheetCopy", &ReadCells<&ReadSheetCopy>, &Write<&ReadSheetCopy, &WriteSheetCopy>, true},
        {"VerticalColumns", &Read<&ReadOrientation>, &Write<&ReadOrientation, &WriteOrientation>, true},
        {"SheetIndex", &ReadSheetIndex, &Write<&ReadIndex, &WriteSheetIndex>, true},
        {"CopyMode", &Read<&ReadCopyMode>, &Write<&ReadCopyMode, &WriteCopyMode>, true},
    };
    return attributes;
}
