/*
 * Reads and writes the cells of a workbook by driving Excel through automation. InitSource starts
 * the program and fetches workbook, sheets, worksheet and cells in turn, each from the one before;
 * the methods for cells need these drivers. UnInitSource closes the workbook without saving, so
 * changes last only if SaveSource ran before. CreateSourceFile starts and quits the program for
 * itself. Since each call goes to another process and can throw, calls are either wrapped in
 * Attempt or have their own handlers, and number formats are kept by column to save questions.
 */
#include "QarZebExcelSheet.h"

#include "CellValueText.h"
#include "IsDateFormat.h"
#include "QarAscii.h"
#include "QarAutomationServer.h"
#include "QarDuvError.h"
#include "QarDuvErrorManager.h"
#include "QarEnvironment.h"
#include "QarFileId.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarLinkableNames.h"
#include "QarMsgCatalog.h"
#include "QarOleLink.h"
#include "QarSpecObject.h"
#include "QarZebCellText.h"
#include "QarZebContext.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebOleServices.h"
#include "QarZebValueServices.h"

QAR_EXTENSION(QarZebExcelSheet, "DTSheet");

// Members of the program's objects. The same number may mean something else for another kind of object.
namespace Excel
{
enum Member : DISPID {
    EnableEvents = 1212,
    ScreenUpdating = 382,
    OtherSwitch = 347,
    SheetsInNewWorkbook = 993,
    Version = 392,
    Workbooks = 572,
    Quit = 302,
    Add = 181,
    Open = 682,
    Sheets = 485,
    Count = 118,
    Name = 110,
    ReadOnly = 296,
    Save = 283,
    Close = 277,
    SaveAs = 284,
    Item = 170,
    Cells = 238,
    Columns = 241,
    EntireColumn = 246,
    AutoFit = 237,
    SpecialCells = 410,
    Resize = 256,
    Row = 257,
    Column = 240,
    Address = 236,
    MergeCells = 208,
    MergeArea = 1385,
    Text = 138,
    Value = 6,
    IsValueShown = 269,
    NumberFormat = 193,
    Formula = 261,
    HasFormula = 264
};
}

namespace
{
// Holds the place of an argument that a call leaves out, and in Read that of a value that wasn't
// asked for.
const any none = any::Null();
constexpr const char* generalFormat = "General";

any ItemOf(const COleDispatchDriver& objects, std::initializer_list<any> place)
{
    return objects.InvokeHelper(Excel::Item, DISPATCH_PROPERTYGET, place);
}

QarUnicodeString ReadText(const any& value)
{
    QarUnicodeString text;
    ReadVariant(*value, text, VARIANT_ALPHABOOL);
    return text;
}

// As "B2".
QarUnicodeString AddressOf(const COleDispatchDriver& cell)
{
    return ReadText(cell.InvokeHelper(Excel::Address, DISPATCH_PROPERTYGET, {false, false}));
}

// A value that can't be read as a truth value counts as false.
bool IsTrue(const any& value)
{
    bool is = false;
    return SUCCEEDED(ReadVariant(*value, is)) && is;
}

// Whether a cell with that number has this text. Part numbers such as "007", "1.50" and "12E4" would read otherwise as
// numbers.
bool IsTextOf(double number, const QarUnicodeString& text)
{
    return text == CellValueText(number) || text == QarZebNumbersDisplay::Text(number, QarZebCellText::digits);
}

// Takes a copy, as the conversion changes the text. A text that AtoR can read must also be what
// its number would be written as: "007" gives 7, which is not written so, and it remains a text.
// Other texts are left to IsNumerical, unless they begin with a plus sign.
bool LooksLikeNumber(QarUnicodeString text)
{
    QarZebValueServices::ConvertFrenchDoubleToEnglish(text);
    double number = 0;
    if (!QarZebContext::AtoR(text, number)) return text[0] != '+' && QarZebValueServices::IsNumerical(text, number);
    return !text.GetLengthInChar() || IsTextOf(number, text);
}

QarUnicodeString EndingOf(const QarUnicodeString& path)
{
    QarUnicodeString ending = GetFileExtensionName(path);
    ending.ToLower();
    return ending;
}

// The number of the file format where the ending asks for another one than the program's own.
any FormatFor(const QarUnicodeString& ending, const QarUnicodeString& version)
{
    constexpr int macroWorkbook = 52, oldWorkbook = 56;
    double number = 0;
    version.ConvertToNum("%le", number);
    // Earlier programs don't know these numbers. Later ones need them, or they would save their
    // default format under an ending that promises another.
    if (number < 12) return none;
    return ending == "xls" ? any(oldWorkbook) : ending == "xlsm" ? any(macroWorkbook) : none;
}
} // namespace

// Closes the workbook and quits the program if nobody has done so. The qualified name shows that
// no override of a derived class can run here.
QarZebExcelSheet::~QarZebExcelSheet() { QarZebExcelSheet::UnInitSource(); }

bool QarZebExcelSheet::IsOwnKind(const QarUnicodeString& path) const
{
    return QarWorkbookKindOf(GetFileExtensionName(path)) == QarWorkbookKind::Excel;
}

// The program

bool QarZebExcelSheet::StartProgram()
{
    CLSID program;
    if (FAILED(CLSIDFromProgID(u"Excel.Application", program)) || !application_.CreateDispatch(program)) return false;
    // This comes before a workbook is opened, so that its event handlers don't run while it is
    // opened, read or written.
    for (const Excel::Member member : {Excel::EnableEvents, Excel::ScreenUpdating, Excel::OtherSwitch})
        application_.SetProperty(member, false);
    AttachObject(workbooks_, application_.GetProperty(Excel::Workbooks));
    return true;
}

// The objects are released from the innermost outwards and the application last, because
// references that are still held can keep the program running after Quit. It can be called after a
// start that failed halfway: without an application, nothing is left to quit.
void QarZebExcelSheet::QuitProgram()
{
    for (COleDispatchDriver* driver : {&cells_, &worksheet_, &sheets_, &workbook_, &workbooks_})
        driver->ReleaseDispatch();
    if (!application_.GetDispatch()) return;
    try {
        application_.InvokeHelper(Excel::Quit, DISPATCH_METHOD);
    } catch (const CException&) {
        // It is gone already.
    }
    application_.ReleaseDispatch();
}

void QarZebExcelSheet::TakeWorksheet()
{
    AttachObject(worksheet_, ItemOf(sheets_, {static_cast<short>(GetSheetIndex())}));
}

// Runs the action and tells whether it got to its end. An error that the program itself describes
// is shown to the user under the key; other failures give just false. What the action did before
// it failed stays done, so actions set their results last or leave a usable default.
template <class Action>
bool QarZebExcelSheet::Attempt(const char* key, const Action& action) const
{
    try {
        action();
        return true;
    } catch (const COleDispatchException& error) {
        ReportOleException(error, key);
    } catch (const CException&) {
        // The program doesn't work, which GetSourceStatus can't know.
    }
    return false;
}

void QarZebExcelSheet::ReportOleException(const CException& error, const char* key, const char* prefix) const
{
    const QarUnicodeString start = prefix ? QarGetNlsString("QarZebExcelSheet", prefix) : QarUnicodeString();
    QarDuvError report(start + error.GetErrorMessage(), feature_, 2, key, " ");
    QarDuvErrorManager::Instance()->ErrorThrow(&report);
}

// The workbook

QarZeb::Boolean QarZebExcelSheet::InitSource(unsigned char mode)
{
    // A workbook that is still open is closed first, so this also serves to read the file again.
    UnInitSource();
    if (!HasReadableSource()) return QarZeb::False;
    // The environment is asked once, so a later change of the variable has no effect until the
    // next start.
    static const bool isPathNarrow = QarGetEnv("OldXlsDTSave") != nullptr;
    QarUnicodeString path = QarFileId::RealPath(GetSourceFilePath());
    if (isPathNarrow) path = path.CastToCharPtr();
    Attempt("FileOpen", [&] {
        if (!StartProgram()) return;
        const bool isReadOnly = mode == 0;
        AttachObject(workbook_, workbooks_.InvokeHelper(Excel::Open, DISPATCH_METHOD,
                                                        {path, none, isReadOnly, none, none, none, none, none, none,
                                                         none, none, none, none}));
        AttachObject(sheets_, workbook_.GetProperty(Excel::Sheets));
        TakeWorksheet();
        AttachObject(cells_, worksheet_.GetProperty(Excel::Cells));
        // Marking the columns as fitted keeps FormattedSourceCell from changing widths that
        // SaveSource would then write to the file. A workbook opened with mode 0 may be fitted, as
        // it is closed without saving.
        if (!isReadOnly) columns_ = Fitted; // the user's widths stay
        // Set as the last step: if one before it throws, the workbook counts as not open, and
        // QuitProgram below clears up. UnInitSource wouldn't do that, as it returns at once when
        // nothing is open.
        isOpen_ = true;
    });
    if (isOpen_) return QarZeb::True;
    QuitProgram();
    return QarZeb::False;
}

void QarZebExcelSheet::UnInitSource()
{
    if (!isOpen_) return;
    // Given explicitly, as the program would otherwise ask the user about unsaved changes.
    constexpr bool isSaved = false;
    Attempt("CloseFile", [&] { workbook_.InvokeHelper(Excel::Close, DISPATCH_METHOD, {isSaved, none, none}); });
    QuitProgram();
    isOpen_ = false;
    columns_ = NotFitted;
    // The columns belong to the sheet that was closed. The formats themselves depend on nothing
    // but their code and can stay.
    formatsOfColumns_.clear();
}

QarZeb::Boolean QarZebExcelSheet::CreateSourceFile(const QarUnicodeString& path)
{
    if (!IsOwnKind(path)) return QarZeb::False;
    const QarUnicodeString file = QarFileId::RealPath(path);
    try {
        if (!StartProgram()) return QarZeb::False;
        SaveNewWorkbook(file);
    } catch (const CException& error) {
        // The program is quit after a failure too, or it would go on running without a window.
        ReportOleException(error, "CreationError", "FileCreationErrorPrefix");
        QuitProgram();
        return QarZeb::False;
    }
    QuitProgram();
    // The file is waited for only after the program has quit, and without it the creation counts
    // as failed.
    return WaitForFile(file) ? QarZeb::True : QarZeb::False;
}

void QarZebExcelSheet::SaveNewWorkbook(const QarUnicodeString& path)
{
    // One sheet to begin with makes the count certain, whatever the user has set. For sheet index
    // 3, two more are then added, so that TakeWorksheet finds the third.
    application_.SetProperty(Excel::SheetsInNewWorkbook, 1);
    AttachObject(workbook_, workbooks_.InvokeHelper(Excel::Add, DISPATCH_METHOD, {none}));
    AttachObject(sheets_, workbook_.GetProperty(Excel::Sheets));
    if (const int more = GetSheetIndex() - 1; more > 0)
        sheets_.InvokeHelper(Excel::Add, DISPATCH_METHOD, {none, none, more, none});
    TakeWorksheet();
    const any format = FormatFor(EndingOf(path), ReadText(application_.GetProperty(Excel::Version)));
    // The three false values stand for no advice to open it read-only, no backup copy and no entry
    // in the list of recent files.
    worksheet_.InvokeHelper(Excel::SaveAs, DISPATCH_METHOD,
                            {path, format, none, none, false, false, false, none, none});
}

bool QarZebExcelSheet::SaveSource()
{
    try {
        // The program can open a file read-only although writing was asked for, for example while
        // someone else has it open. This returns false without a message.
        if (IsTrue(workbook_.GetProperty(Excel::ReadOnly))) return false;
        if (isAutoFormat_) FitColumns();
        workbook_.InvokeHelper(Excel::Save, DISPATCH_METHOD);
        return true;
    } catch (const CException& error) {
        ReportOleException(error, "SaveError", "FileSaveErrorPrefix");
        return false;
    }
}

void QarZebExcelSheet::FitColumns()
{
    const Table& table = Copy();
    if (table.lines < 2 || table.width < 2) return;
    for (int column = 1; column <= table.width; ++column) {
        // Declared inside the loop so that the references of one column are released before the
        // next.
        COleDispatchDriver cells, cell, columns, entire;
        AttachObject(cells, worksheet_.GetProperty(Excel::Cells));
        // Any cell of the column would do to reach the entire column. Columns beyond the table
        // keep their widths.
        AttachObject(cell, ItemOf(cells, {short{1}, static_cast<short>(column)}));
        AttachObject(columns, cell.GetProperty(Excel::Columns));
        AttachObject(entire, columns.GetProperty(Excel::EntireColumn));
        entire.InvokeHelper(Excel::AutoFit, DISPATCH_METHOD);
    }
}

// Cells

QarZebSheet::FormattedCell QarZebExcelSheet::FormattedSourceCell(int line, int cell)
{
    // A column that is too narrow shows a number as "###", and Text would return just that. So the
    // columns are fitted once, before the first cell is read. If this fails, as in a protected
    // sheet, it isn't tried again, and TextOf takes another way.
    if (columns_ == NotFitted) {
        try {
            COleDispatchDriver columns;
            AttachObject(columns, cells_.GetProperty(Excel::Columns));
            columns.InvokeHelper(Excel::AutoFit, DISPATCH_METHOD);
            columns_ = Fitted;
        } catch (const CException&) {
            columns_ = NotFittable;
        }
    }
    FormattedCell read;
    try {
        COleDispatchDriver driver;
        AttachObject(driver, ItemOf(cells_, {line, cell}));
        read = Read(driver, cell);
    } catch (const COleDispatchException& error) {
        // The cell is noted and comes back empty, so that one bad cell doesn't stop the reading of
        // the others.
        NoteUnreadCell(line, cell, error.GetErrorMessage());
    } catch (const CException&) {
        // The program is gone.
    }
    ReadTruthValue(read.text);
    if (line == 1) read.text.ReplaceAll("\n", " "); // the name of a column
    return read;
}

// Gives the shown text alone, or the plain number together with what its format makes of it. The
// tests are ordered by cost: a text without digits needs no format, and a format that adds nothing
// needs no value. Dates and currencies don't arrive as VT_R8, so they stay as shown. A scaled text
// is preferred to an added one.
QarZebSheet::FormattedCell QarZebExcelSheet::Read(const COleDispatchDriver& driver, int cell)
{
    const QarUnicodeString shown = TextOf(driver);
    if (std::ranges::none_of(shown.Units(), QarIsDigit)) return {shown};
    const QarZebNumberFormat& format = FormatOf(driver, cell);
    const any value = format.AddsNothing() ? none : driver.GetProperty(Excel::Value);
    if (value->vt != VT_R8) return {shown};
    const QarUnicodeString number = CellValueText(value), scaled = format.ShownScaled(value->dblVal),
                           added = scaled.GetLengthInChar() ? scaled : format.AddedTo(value->dblVal, number);
    return added.GetLengthInChar() ? FormattedCell{number, added} : FormattedCell{shown};
}

// Where the columns couldn't be fitted, an empty text doesn't prove an empty cell, so the value
// itself is asked for. Otherwise the shown text counts.
QarUnicodeString QarZebExcelSheet::TextOf(const COleDispatchDriver& cell) const
{
    const QarUnicodeString text = ReadText(cell.GetProperty(Excel::Text));
    if (columns_ != NotFittable || text.GetLengthInChar() || !IsTrue(cell.GetProperty(Excel::IsValueShown)))
        return text;
    return CellValueText(cell.GetProperty(Excel::Value));
}

// Each question to the program takes time. One is enough for a column whose cells all have the same format.
const QarZebNumberFormat& QarZebExcelSheet::FormatOf(const COleDispatchDriver& driver, int cell)
{
    // The entry is made with a null pointer, which remains if the cells of the column have
    // different formats, as the program then gives no string. Later cells of such a column skip
    // the question about the column and ask for their own format.
    const auto [column, isNew] = formatsOfColumns_.try_emplace(cell);
    if (isNew) {
        COleDispatchDriver columns, entire;
        AttachObject(columns, driver.GetProperty(Excel::Columns));
        AttachObject(entire, columns.GetProperty(Excel::EntireColumn));
        const any common = entire.GetProperty(Excel::NumberFormat);
        if (common->vt == VT_BSTR) column->second = &FormatWith(ReadText(common));
    }
    return column->second ? *column->second : FormatWith(ReadText(driver.GetProperty(Excel::NumberFormat)));
}

const QarZebNumberFormat& QarZebExcelSheet::FormatWith(const QarUnicodeString& code)
{
    // The format is built once for each code. FormatOf keeps pointers to these elements, so the
    // container must be one that doesn't move them when it grows.
    return formats_.try_emplace(code, code).first->second;
}

bool QarZebExcelSheet::IsChangedBy(const QarUnicodeString& format, const QarUnicodeString& number,
                                   const QarIZebType_var& type, int line, int cell)
{
    double value = 0;
    if (FAILED(ReadVariant(*any(number), value))) return false;
    // LineAndCell is used in both directions: here from the place in the sheet to that in the
    // table, elsewhere the other way round.
    const auto [row, column] = LineAndCell(line, cell);
    return Takes(type, FormatWith(format).AddedTo(value, number), row, column);
}

// Whether the cell holds a text. What the program shows doesn't tell: a format can show the number 7 as "007".
bool QarZebExcelSheet::IsText(int line, int cell) const
{
    bool isText = false;
    Attempt("InvalidCell", [&] {
        COleDispatchDriver driver;
        AttachObject(driver, ItemOf(cells_, {line, cell}));
        isText = driver.GetProperty(Excel::Value)->vt == VT_BSTR;
    });
    return isText;
}

// Keeps the rows whose cells hold a text. If the source can't be asked, the result is empty rather
// than the unfiltered rows, so that nothing is reported without proof. Without rows, the source
// isn't asked at all.
std::vector<int> QarZebExcelSheet::FindTexts(std::vector<int> rows, int column)
{
    const auto isNoText = [&](int row) {
        const auto [line, cell] = LineAndCell(row, column);
        return !IsText(line, cell);
    };
    const bool isRead = !rows.empty() && AskSource([&] {
        std::erase_if(rows, isNoText);
        return true;
    });
    return isRead ? rows : std::vector<int>();
}

QarUnicodeString QarZebExcelSheet::NameAmongOthers()
{
    QarUnicodeString name;
    AskSource([&] {
        return Attempt("InvalidSheet", [&] {
            int count = 0;
            ReadVariant(*sheets_.GetProperty(Excel::Count), count);
            // The name is of use only where there are several sheets. For a single one, the result
            // stays empty.
            if (count > 1) name = ReadText(worksheet_.GetProperty(Excel::Name));
        });
    });
    return name;
}

// Finds at most one cell for each column, the first that a merged area hides. Columns without
// empty cells drop out beforehand, since the hidden cells of an area are empty. If the program
// fails midway, the cells found until then are returned.
std::vector<QarZebSheet::MergedCell> QarZebExcelSheet::FindMergedCells(std::vector<int> columns)
{
    const auto isFull = [&](int column) {
        for (int row = 2, last = Rows(); row <= last; ++row)
            if (!Cell(row, column).GetLengthInChar()) return false;
        return true;
    };
    std::erase_if(columns, isFull);
    std::vector<MergedCell> found;
    const auto find = [&] {
        const any areMerged = cells_.GetProperty(Excel::MergeCells); // null when only some are
        if (areMerged->vt == VT_BOOL && !IsTrue(areMerged)) return;
        for (const int column : columns)
            for (int row = 2, last = Rows(); row <= last; ++row)
                if (auto cell = FindMergedCell(row, column)) {
                    found.push_back(*cell);
                    break;
                }
    };
    if (!columns.empty()) AskSource([&] { return Attempt("InvalidCell", find); });
    return found;
}

// The content of a merged area belongs to its first cell. With B2 to B4 merged, B3 is empty and
// its area starts at B2, so B3 is given as hidden and B2 as shown. A cell that isn't merged is its
// own area and thus its first cell. Areas that start in the line of names, or whose first cell
// shows nothing, don't count.
std::optional<QarZebSheet::MergedCell> QarZebExcelSheet::FindMergedCell(int row, int column)
{
    if (Cell(row, column).GetLengthInChar()) return {};
    const auto [line, cell] = LineAndCell(row, column);
    COleDispatchDriver hidden, area, shown;
    AttachObject(hidden, ItemOf(cells_, {line, cell}));
    AttachObject(area, hidden.GetProperty(Excel::MergeArea));
    int firstLine = 0, firstCell = 0;
    ReadVariant(*area.GetProperty(Excel::Row), firstLine);
    ReadVariant(*area.GetProperty(Excel::Column), firstCell);
    const bool isFirst = firstLine == line && firstCell == cell,
               isWithName = LineAndCell(firstLine, firstCell).first == 1;
    if (isFirst || isWithName) return {};
    AttachObject(shown, ItemOf(cells_, {firstLine, firstCell}));
    if (!TextOf(shown).GetLengthInChar()) return {};
    return MergedCell{column, AddressOf(hidden), AddressOf(shown)};
}

std::vector<int> QarZebExcelSheet::FindTextsLikeNumbers(std::vector<int> rows, int column)
{
    // Drops what the table's own text can settle, so that the program is asked about few cells.
    // What remains reads as a number but is written otherwise, as "007" is. FindTexts then drops
    // the cells that hold the number 7 and merely show it so.
    std::erase_if(rows, [&](int row) {
        const QarUnicodeString text = Cell(row, column);
        double number = 0;
        return !text.GetLengthInChar() || !QarZebContext::AtoR(text, number) || IsTextOf(number, text);
    });
    return FindTexts(std::move(rows), column);
}

// One question covers the whole run of cells, which is faster than asking for each. False means
// only that they aren't known to be empty, so failures give it too.
bool QarZebExcelSheet::AreKnownEmpty(int line, int cell, int count)
{
    if (columns_ == NotFittable) return false; // then numbers may have no text
    try {
        COleDispatchDriver first, cells;
        AttachObject(first, ItemOf(cells_, {line, cell}));
        AttachObject(cells, first.InvokeHelper(Excel::Resize, DISPATCH_PROPERTYGET, {1, count}));
        const any common = cells.GetProperty(Excel::Text); // null when the cells have several texts
        return common->vt == VT_BSTR && !ReadText(common).GetLengthInChar();
    } catch (const CException&) {
        return false;
    }
}

// The address is empty for a cell without a formula and also when the program can't be asked.
QarUnicodeString QarZebExcelSheet::AddressOfFormula(int line, int cell)
{
    QarUnicodeString address;
    Attempt("InvalidCell", [&] {
        COleDispatchDriver driver;
        AttachObject(driver, ItemOf(cells_, {line, cell}));
        if (IsTrue(driver.GetProperty(Excel::HasFormula))) address = AddressOf(driver);
    });
    return address;
}

// The program's last cell can lie below the last one with content, as cells that were merely
// formatted count too. The line is 0 if it can't be found.
int QarZebExcelSheet::LastSourceLine()
{
    constexpr int lastCell = 11;
    int line = 0;
    try {
        COleDispatchDriver cell;
        AttachObject(cell, cells_.InvokeHelper(Excel::SpecialCells, DISPATCH_METHOD, {lastCell}));
        ReadVariant(*cell.GetProperty(Excel::Row), line);
    } catch (const CException&) {
        // The program doesn't tell it of a protected sheet.
    }
    return line;
}

// The type decides whether the cell becomes a text or a number, whatever format it had. Without type, the cell's format
// and the looks of the value decide.
bool QarZebExcelSheet::WriteSourceCell(int line, int cell, const QarUnicodeString& value, const QarIZebType_var& type)
{
    constexpr const char* textFormat = "@";
    constexpr int longest = 255; // that the text format shows
    // Both are false without a type, and also for a type that is neither, such as a truth value.
    // The looks of the value then decide.
    const bool isText = type && type->IsaString(), isNumber = type && type->IsaReal();
    return Attempt("SetCellFailed", [&] {
        COleDispatchDriver driver;
        AttachObject(driver, ItemOf(cells_, {line, cell}));
        const QarUnicodeString format = ReadText(driver.GetProperty(Excel::NumberFormat));
        const bool hasTextFormat = format == textFormat;
        // The format is tried on the number 1 to learn which unit it adds. If that unit belongs to
        // the parameter's quantity, the value is converted to it and the format stays.
        const QarIZebUnit_var stored = StoredUnit(FormatWith(format).AddedTo(1, "1"));
        const bool isStoredOtherwise = stored && type == stored->Magnitude();
        const auto [row, column] = LineAndCell(line, cell);
        QarUnicodeString typed = isStoredOtherwise ? ToStored(value, stored, row, column) : value;
        if (isNumber || (!isText && !hasTextFormat && LooksLikeNumber(value))) {
            QarZebValueServices::ConvertFrenchDoubleToEnglish(typed);
            const bool isChanged = !isStoredOtherwise && IsChangedBy(format, typed, type, line, cell);
            // The format must change before the content is written: in a cell with the text
            // format, a number would become a text, and a date format would show it as a date.
            if (hasTextFormat || IsDateFormat(format.CastToCharPtr()) || isChanged)
                driver.SetProperty(Excel::NumberFormat, generalFormat);
        } else {
            // Without the blank, it would become a Boolean, which is shown in the user's language.
            if (!isText && ReadTruthValue(typed)) typed += " ";
            // The text format shows longer texts as "###", so these get an apostrophe instead,
            // which the program doesn't show. A short "007" without a type isn't taken for a
            // number above, so it gets the text format and keeps its zeros.
            if (!hasTextFormat && typed.GetLengthInChar() > longest)
                typed.Insert(0, "'"); // so that no text becomes a formula
            else if (!hasTextFormat)
                driver.SetProperty(Excel::NumberFormat, textFormat);
        }
        // Formula takes numbers in English notation whatever the user's language is, which is why
        // a decimal comma was converted above.
        driver.SetProperty(Excel::Formula, typed);
    });
}
