/*
 * Opens, reads, changes and saves an .xlsx workbook as a package of XML parts. Cells, styles,
 * shared texts and tables are taken from their parts when first needed and then kept. Values and
 * formulas are written through Prepare, which refuses cells that can't be changed, clears the cell
 * and notes it in written_; stale results of other formulas are dropped later, at the next Value
 * or Store. Callers count sheets from 1, while written_ counts them from 0. Store settles what the
 * changes left to do before the package is saved.
 */
#include "WorkbookFile.h"

#include "CellText.h"
#include "CellValueText.h"
#include "DateText.h"
#include "FileFormat.h"
#include "FormulaReferences.h"
#include "QarFiles.h"
#include "QarIsUtf8.h"
#include "WorkbookError.h"
#include "XmlElements.h"

#include <algorithm>
#include <charconv>
#include <set>

namespace
{
constexpr const char* workbookPart = "xl/workbook.xml";
constexpr const char* workbookType = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet.main+xml";
constexpr const char* macroWorkbookType = "application/vnd.ms-excel.sheet.macroEnabled.main+xml";

constexpr const char* emptyWorkbook =
    R"(<workbook xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main")"
    R"( xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"><sheets/></workbook>)";
constexpr const char* emptySheet =
    R"(<worksheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main"><sheetData/></worksheet>)";
// Both fills are needed: programs take the first two for none and gray125, whatever they hold.
constexpr const char* plainStyles =
    R"(<styleSheet xmlns="http://schemas.openxmlformats.org/spreadsheetml/2006/main">)"
    R"(<fonts count="1"><font><sz val="11"/><name val="Calibri"/></font></fonts>)"
    R"(<fills count="2"><fill><patternFill patternType="none"/></fill>)"
    R"(<fill><patternFill patternType="gray125"/></fill></fills>)"
    R"(<borders count="1"><border><left/><right/><top/><bottom/><diagonal/></border></borders>)"
    R"(<cellStyleXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0"/></cellStyleXfs>)"
    R"(<cellXfs count="1"><xf numFmtId="0" fontId="0" fillId="0" borderId="0" xfId="0"/></cellXfs></styleSheet>)";

// In the relations of the workbook; its prefix may be any.
std::string_view RelationOf(pugi::xml_node sheet)
{
    // The colon keeps sheetId from being taken for it.
    for (const pugi::xml_attribute attribute : sheet.attributes())
        if (std::string_view(attribute.name()).ends_with(":id")) return attribute.value();
    return {};
}
} // namespace

WorkbookFile::WorkbookFile(int sheets) : workbook_(workbookPart)
{
    package_.Add(workbookPart, "sheet.main+xml", emptyWorkbook);
    package_.Link("", workbookPart, "/officeDocument");
    AddStyles();
    AddSheets(sheets);
}

// package_ has to be ready before workbook_, whose name is looked up in it.
WorkbookFile::WorkbookFile(const std::string& path, bool isReadOnly)
    : path_(path), isReadOnly_(isReadOnly), package_(path), workbook_(package_.LinkedByKind("", "/officeDocument"))
{
    if (workbook_.empty()) RefuseFileFormat("no workbook");
    if (workbook_.ends_with(".bin")) RefuseFileFormat("an .xlsb workbook");
    std::set<std::string> parts;
    const pugi::xml_node list = Child(package_.Get(workbook_).xml.document_element(), "sheets");
    for (const pugi::xml_node sheet : list.children()) {
        sheets_.push_back({sheet.attribute("name").value(), package_.LinkedById(workbook_, RelationOf(sheet))});
        // Two entries for one part would each get a Worksheet over the same XML and not know of
        // the other's changes.
        if (!parts.insert(sheets_.back().part).second)
            throw WorkbookError("The workbook is damaged: two sheets are one.");
    }
}

bool WorkbookFile::IsReadOnly() const
{
    constexpr int canBeWritten = 2;
    return isReadOnly_ || (!path_.empty() && QarFileAccess(path_.c_str(), canBeWritten) != 0);
}

void WorkbookFile::AddStyles()
{
    constexpr const char* name = "xl/styles.xml";
    package_.Add(name, "styles+xml", plainStyles);
    package_.Link(workbook_, name, "/styles");
}

void WorkbookFile::AddSheets(int count)
{
    WorkbookPackage::Part& workbook = package_.Get(workbook_);
    pugi::xml_node list = Child(workbook.xml.document_element(), "sheets");
    int id = 0;
    // Ids needn't be in order or without gaps, so the new ones start after the highest: 1 and 7
    // give 8.
    for (const pugi::xml_node sheet : list.children()) id = std::max(id, sheet.attribute("sheetId").as_int());
    for (int number = 1; count > 0; ++number) {
        const std::string name = "Sheet" + std::to_string(number);
        const std::string part = "xl/worksheets/sheet" + std::to_string(number) + ".xml";
        // A name or a part that is in use moves the search on: when just "SHEET1" is taken, a
        // count of 2 makes Sheet2 and Sheet3.
        const bool isTaken = std::ranges::any_of(sheets_, [&](const Sheet& sheet) {
            return UpperCase(sheet.name) == UpperCase(name) || sheet.part == part;
        });
        if (isTaken) continue;
        package_.Add(part, "worksheet+xml", emptySheet);
        pugi::xml_node sheet = Append(list, "sheet");
        SetAttribute(sheet, "name", name);
        SetAttribute(sheet, "sheetId", std::to_string(++id));
        SetAttribute(sheet, "r:id", package_.Link(workbook_, part, "/worksheet"));
        sheets_.push_back({name, part});
        --count;
    }
    workbook.isChanged = true;
}

Worksheet* WorkbookFile::FindCells(Sheet& sheet)
{
    if (!sheet.cells) {
        WorkbookPackage::Part& part = package_.Get(sheet.part);
        // A sheet without sheetData, such as a chart, keeps a null pointer.
        if (Child(part.xml.document_element(), "sheetData")) sheet.cells = std::make_unique<Worksheet>(part);
    }
    return sheet.cells.get();
}

void WorkbookFile::CheckSheet(int sheet) const
{
    if (sheet < 1 || sheet > CountSheets())
        throw WorkbookError("The workbook has no sheet " + std::to_string(sheet) + ".");
}

Worksheet& WorkbookFile::Cells(int sheet)
{
    CheckSheet(sheet);
    if (Worksheet* cells = FindCells(sheets_[sheet - 1])) return *cells;
    throw WorkbookError("Sheet " + std::to_string(sheet) + " of the workbook has no cells.");
}

CellStyles& WorkbookFile::Styles()
{
    if (!styles_) {
        // A file may come without styles; the plain ones are added and then found by the same
        // link.
        if (package_.LinkedByKind(workbook_, "/styles").empty()) AddStyles();
        styles_ = std::make_unique<CellStyles>(package_.Get(package_.LinkedByKind(workbook_, "/styles")));
    }
    return *styles_;
}

const QarUnicodeString& WorkbookFile::SharedText(std::string_view number, CellPlace place)
{
    // Made even when the workbook has no such part, so that it is looked for once.
    if (!sharedTexts_) {
        sharedTexts_.emplace();
        if (WorkbookPackage::Part* part = package_.Find(package_.LinkedByKind(workbook_, "/sharedStrings")))
            for (const pugi::xml_node item : part->xml.document_element().children())
                if (IsNamed(item, "si")) sharedTexts_->push_back(ReadCellText(item));
    }
    // from_chars leaves the index alone when there is no number, so it stays one past the last
    // text and leads to the error below.
    std::size_t index = sharedTexts_->size();
    std::from_chars(number.data(), number.data() + number.size(), index);
    if (index < sharedTexts_->size()) return (*sharedTexts_)[index];
    throw WorkbookError("The workbook is damaged: the text of cell " + place.Text() + " is missing.");
}

void WorkbookFile::ReportMissingResult(Sheet& sheet, CellPlace place)
{
    // Each row and column remembers the cell that came first in it. If B2 comes first, then B3 and
    // C2, all three throw, but C3 doesn't: B3 was first in row 3 and C2 in column C. So reading a
    // block shows the error along its edge, and asking for the same cell again repeats it.
    const bool isFirstInRow = sheet.firstInRow.try_emplace(place.row, place.column).first->second == place.column,
               isFirstInColumn = sheet.firstInColumn.try_emplace(place.column, place.row).first->second == place.row;
    if (!isFirstInRow && !isFirstInColumn) return;
    const char* advice = AreResultsMadeUp()
                             ? ", only 0. Open the workbook in a spreadsheet program, let it compute all "
                               "formulas (in Calc with Ctrl+Shift+F9), and save it."
                             : ". Open the workbook in a spreadsheet program and save it: that computes "
                               "all formulas.";
    throw WorkbookError("The formula in cell " + place.Text() + " of sheet \"" + sheet.name +
                        "\" has no stored result" + advice);
}

bool WorkbookFile::AreResultsMadeUp()
{
    if (!areResultsMadeUp_) {
        const pugi::xml_node computing = Child(package_.Get(workbook_).xml.document_element(), "calcPr");
        const auto hasOnlyZeros = [&](Sheet& sheet) {
            const Worksheet* cells = FindCells(sheet);
            return !cells || cells->HasOnlyZeros();
        };
        // The worksheets are gone through only when the workbook asks for computing, since that
        // may read them all; the answer is kept.
        areResultsMadeUp_ =
            computing.attribute("fullCalcOnLoad").as_bool() && std::ranges::all_of(sheets_, hasOnlyZeros);
    }
    return *areResultsMadeUp_;
}

QarUnicodeString WorkbookFile::Text(int sheet, CellPlace place)
{
    const any value = Value(sheet, place);
    if (value->vt == VT_BOOL) return value->boolVal ? "TRUE" : "FALSE";
    if (value->vt == VT_R8 && HasDateFormat(sheet, place)) {
        // date1904 moves the day from which dates are counted, so the same number means another
        // date.
        const pugi::xml_node settings = Child(package_.Get(workbook_).xml.document_element(), "workbookPr");
        const std::string date = DateText(value->dblVal, settings.attribute("date1904").as_bool());
        if (!date.empty()) return date.c_str();
    }
    return CellValueText(value);
}

any WorkbookFile::Value(int sheet, CellPlace place)
{
    // Otherwise a formula could still give the result from before the last changes.
    if (!written_.empty()) DropStaleResults();
    Worksheet& cells = Cells(sheet);
    const pugi::xml_node cell = cells.Find(place);
    if (!cell || cells.ShownCell(place) != place) return {}; // some programs keep what merged cells hide

    const std::string_view kind = cell.attribute("t").value();
    if (kind == "inlineStr") return ReadCellText(Child(cell, "is"));
    const std::string stored = TextOf(Child(cell, "v"));
    // The order saves work: only a stored zero leads to AreResultsMadeUp, which may read every
    // worksheet.
    const bool isMadeUp = Worksheet::IsZero(stored) && AreResultsMadeUp() && cells.HasFormula(place);
    if (isMadeUp || (stored.empty() && !Worksheet::GivesEmptyText(cell))) {
        // ReportMissingResult may return without throwing; the cell then reads as empty.
        if (cells.HasFormula(place)) ReportMissingResult(sheets_[sheet - 1], place);
        return {};
    }
    if (kind == "s") return SharedText(stored, place);
    if (kind == "b") return stored == "1" || stored == "true";
    double number = 0;
    const char* end = stored.data() + stored.size();
    // The whole text has to be a number: "12 kg" stops before its end and stays text, as does "12"
    // in a cell of kind "str".
    const auto read = std::from_chars(stored.data(), end, number);
    const bool isNumber = (kind.empty() || kind == "n") && read.ec == std::errc() && read.ptr == end;
    return isNumber ? any(number) : any(DecodedText(stored));
}

bool WorkbookFile::HasTextFormat(int sheet, CellPlace place) { return Styles().IsText(Cells(sheet).Style(place)); }

bool WorkbookFile::HasDateFormat(int sheet, CellPlace place)
{
    const int style = Cells(sheet).Style(place);
    return style >= 0 && Styles().IsDate(style);
}

const QarUnicodeString& WorkbookFile::NumberFormat(int sheet, CellPlace place)
{
    return Styles().NumberFormat(Cells(sheet).Style(place));
}

const QarUnicodeString* WorkbookFile::NumberFormatOfColumn(int sheet, int column)
{
    const QarUnicodeString* common = nullptr;
    for (const int style : Cells(sheet).StylesOfColumn(column)) {
        const QarUnicodeString& format = Styles().NumberFormat(style);
        // Compared by content, since cells with different styles may share a number format. Null
        // also comes out when the column has no styles.
        if (common && *common != format) return nullptr;
        common = &format;
    }
    return common;
}

void WorkbookFile::SetTextFormat(int sheet, CellPlace place)
{
    SetStyle(sheet, place, Styles().AsText(Cells(sheet).Style(place)));
}

void WorkbookFile::SetGeneralFormat(int sheet, CellPlace place)
{
    SetStyle(sheet, place, Styles().AsGeneral(Cells(sheet).Style(place)));
}

void WorkbookFile::SetStyle(int sheet, CellPlace place, int style)
{
    // A format doesn't go through Prepare: the value stays, so no search for stale results is
    // needed, and a merged or table cell is not refused.
    RefuseLocked(sheet, place);
    pugi::xml_node cell = Cells(sheet).Make(place);
    SetAttribute(cell, "s", std::to_string(style));
    Cells(sheet).SetChanged();
}

void WorkbookFile::RefuseLocked(int sheet, CellPlace place)
{
    const Worksheet& cells = Cells(sheet);
    if (cells.IsProtected(place) && Styles().IsLocked(cells.Style(place)))
        throw WorkbookError("Cell " + place.Text() + " is locked, since the worksheet \"" + sheets_[sheet - 1].name +
                            "\" is protected. Unprotect the worksheet in a spreadsheet program.");
}

void WorkbookFile::Enter(int sheet, CellPlace place, const QarUnicodeString& typed)
{
    // In a cell with text format even "=1+1" and "12" stay text.
    if (HasTextFormat(sheet, place)) return SetValue(sheet, place, typed);
    const QarUnicodeString rest = typed.SubString(1, -1);
    // The apostrophe marks text and is left out: '007 is stored as 007.
    if (typed[0] == '\'') return SetValue(sheet, place, rest);
    if (typed[0] == '=' && rest.GetLengthInChar()) return SetFormula(sheet, place, rest);

    double number = 0;
    QarUnicodeString upper = typed;
    upper.ToUpper();
    // The first test that fits decides: "true" becomes a Boolean, "12" a number, and the rest is
    // text. Empty input skips the number test and clears the cell.
    if (upper == "TRUE" || upper == "FALSE")
        SetValue(sheet, place, upper == "TRUE");
    else if (typed.GetLengthInChar() && SUCCEEDED(ReadVariant(*any(typed), number)))
        SetValue(sheet, place, number);
    else
        SetValue(sheet, place, typed);
}

// Once others are missing, nobody could tell them from real ones.
void WorkbookFile::DropMadeUpResults()
{
    for (Sheet& sheet : sheets_)
        if (Worksheet* cells = FindCells(sheet)) cells->DropAllResults();
    // Formulas have no results now, so Value finds them missing by their empty text, not by a
    // zero.
    areResultsMadeUp_ = false;
}

std::vector<WorkbookFile::Table>& WorkbookFile::Tables(Sheet& sheet)
{
    if (!sheet.tables) {
        sheet.tables.emplace();
        for (const std::string& name : package_.AllLinkedByKind(sheet.part, "/table")) {
            WorkbookPackage::Part& part = package_.Get(name);
            const pugi::xml_node table = part.xml.document_element();
            sheet.tables->push_back(
                {&part, table.attribute("displayName").value(), CellRange::Read(table.attribute("ref").value()),
                 table.attribute("headerRowCount").as_int(1) != 0, table.attribute("totalsRowCount").as_int() != 0});
        }
    }
    return *sheet.tables;
}

// Takes the row below a table into it when a cell there is written: with A1:C5, writing B6 gives
// A1:C6 if A6:C6 is free. It has to run after Prepare has cleared the cell and before the new
// content is in it, which would make that row count as used.
void WorkbookFile::GrowTable(int sheet, CellPlace written)
{
    if (Cells(sheet).IsProtected()) return;
    for (Table& table : Tables(sheets_[sheet - 1])) {
        CellRange grown = table.cells;
        ++grown.last.row;
        const CellRange row = {{grown.last.row, grown.first.column}, grown.last};
        if (table.hasTotals || !row.Contains(written) || !Cells(sheet).IsFree(row)) continue;
        // Later searches for stale results take the new size from here.
        table.cells = grown;
        const pugi::xml_node root = table.part->xml.document_element();
        // The filter repeats the range of the table, and the two have to agree.
        for (const pugi::xml_node element : {root, Child(root, "autoFilter")})
            if (element) SetAttribute(element, "ref", grown.Text());
        table.part->isChanged = true;
    }
}

pugi::xml_node WorkbookFile::Prepare(int sheet, CellPlace place)
{
    RefuseLocked(sheet, place);
    if (AreResultsMadeUp()) DropMadeUpResults();
    Worksheet& cells = Cells(sheet);
    const auto isName = [&](const Table& table) {
        return table.hasNames && place.row == table.cells.first.row && table.cells.Contains(place);
    };
    if (std::ranges::any_of(Tables(sheets_[sheet - 1]), isName))
        throw WorkbookError("Cell " + place.Text() +
                            " names a column of a table, which formulas may use: change it in a spreadsheet program.");
    if (cells.IsPartOfArray(place))
        throw WorkbookError("Cell " + place.Text() + " can't be changed by itself: it belongs to an array formula.");
    if (const CellPlace shown = cells.ShownCell(place); shown != place)
        throw WorkbookError("Cell " + place.Text() + " can't be written: it is merged with " + shown.Text() +
                            ", which hides it. Split them in a spreadsheet program.");
    const pugi::xml_node cell = cells.Make(place);
    // A formula that goes away here has to leave the calculation chain, too.
    haveFormulasChanged_ |= cells.Clear(place, cell);
    // Just noted here, so that many writes in a row need one search for stale results.
    written_.push_back({sheet - 1, place});
    return cell;
}

void WorkbookFile::SetValue(int sheet, CellPlace place, const any& value)
{
    QarUnicodeString text;
    const HRESULT status = value->vt == VT_BSTR ? text.BuildFromBSTR(value->bstrVal) : ReadVariant(*value, text);
    if (FAILED(status)) throw WorkbookError("The value for cell " + place.Text() + " is no text, number or Boolean.");
    if (!QarIsUtf8(QarBytesOf(text)))
        throw WorkbookError("The letters of the text for cell " + place.Text() +
                            " were read wrong, from a file that wasn't UTF-8: set that text anew.");
    constexpr int mostCharacters = 32767;
    if (text.GetLengthInChar() > mostCharacters)
        throw WorkbookError("The text for cell " + place.Text() + " is too long: a cell holds 32767 characters.");

    // The tests of the value come first, so a bad one leaves the cell untouched.
    pugi::xml_node cell = Prepare(sheet, place);
    // Empty text leaves a cleared cell, and a table doesn't grow for it.
    if (!text.GetLengthInChar()) return;
    GrowTable(sheet, place);
    if (value->vt == VT_BSTR) {
        // The text stands in the cell itself, so the shared texts needn't change.
        SetAttribute(cell, "t", "inlineStr");
        pugi::xml_node content = Append(Append(cell, "is"), "t");
        // Without it, programs may drop blanks at the beginning and end.
        SetAttribute(content, "xml:space", "preserve");
        content.text().set(EncodedText(text).c_str());
    } else {
        // A number needs no kind: Value takes a missing one for a number.
        if (value->vt == VT_BOOL) SetAttribute(cell, "t", "b");
        Append(cell, "v").text().set(value->vt == VT_BOOL ? value->boolVal ? "1" : "0" : text.CastToCharPtr());
    }
}

void WorkbookFile::SetFormula(int sheet, CellPlace place, const QarUnicodeString& formula)
{
    pugi::xml_node cell = Prepare(sheet, place);
    GrowTable(sheet, place);
    // The cell gets no result, so Value treats it as missing until a program has computed it.
    Append(cell, "f").text().set(formula.CastToCharPtr());
    haveFormulasChanged_ = isComputingNeeded_ = true;
}

void WorkbookFile::DropStaleResults()
{
    std::vector<NamedWorksheet> sheets;
    for (Sheet& sheet : sheets_) {
        // In the order of sheets_, since written_ holds indexes into it. A chart gives null.
        sheets.push_back({sheet.name, FindCells(sheet)});
        for (const Table& table : Tables(sheet)) sheets.back().tables.push_back({table.name, table.cells});
    }
    const pugi::xml_node names = Child(package_.Get(workbook_).xml.document_element(), "definedNames");
    // written_ is emptied, so the next search covers new changes alone. The |= keeps a request
    // that SetFormula has made.
    isComputingNeeded_ |= ::DropStaleResults(sheets, names, std::exchange(written_, {}));
}

// Lets programs compute all formulas when they next open the workbook.
void WorkbookFile::AskForComputing()
{
    WorkbookPackage::Part& workbook = package_.Get(workbook_);
    // The listed elements have to stand before calcPr: programs may refuse a workbook with its
    // elements out of order.
    SetAttribute(Require(workbook.xml.document_element(), "calcPr",
                         {"sheets", "functionGroups", "externalReferences", "definedNames"}),
                 "fullCalcOnLoad", "1");
    workbook.isChanged = true;
}

// The chain names the cells with formulas in the order of their evaluation. Programs make a new one when there is none.
void WorkbookFile::DropCalculationChain()
{
    const std::string chain = package_.LinkedByKind(workbook_, "/calcChain");
    if (chain.empty()) return;
    package_.Unlink(workbook_, chain);
    package_.Remove(chain);
}

void WorkbookFile::Save()
{
    if (isReadOnly_) throw WorkbookError("The workbook can't be saved: it is open for reading only.");
    Store(path_);
}

void WorkbookFile::SaveAs(const std::string& path, bool mayHaveMacros)
{
    // The other way round is allowed: a workbook without macros may be saved as one that can have
    // them.
    if (!mayHaveMacros && !package_.LinkedByKind(workbook_, "/vbaProject").empty())
        throw WorkbookError("The workbook has macros: save it as .xlsm.");
    // The type has to fit the ending of the file, or programs may refuse to open it.
    package_.SetContentType(workbook_, mayHaveMacros ? macroWorkbookType : workbookType);
    Store(path);
    // Taken over after Store, so that a save that throws leaves the old path in place.
    path_ = path;
    isReadOnly_ = false;
}

void WorkbookFile::Store(const std::string& path)
{
    // Comes first, since dropped results set isComputingNeeded_. The flags are reset as they are
    // read, so a second save without changes leaves these parts alone.
    if (!written_.empty()) DropStaleResults();
    if (std::exchange(isComputingNeeded_, false)) AskForComputing();
    if (std::exchange(haveFormulasChanged_, false)) DropCalculationChain();
    package_.Save(path);
}
