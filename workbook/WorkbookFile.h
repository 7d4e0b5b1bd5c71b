#pragma once

#include "CellPlace.h"
#include "CellStyles.h"
#include "StaleResults.h"
#include "WorkbookPackage.h"
#include "Worksheet.h"
#include "any.h"

#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

// A workbook kept in an .xlsx or .xlsm file. Sheets count from 1. All operations may raise a WorkbookError.
//
// Formulas aren't computed: reading gives the result that the program which last saved the file has stored.
class WorkbookFile
{
  public:
    // A new one, without a file yet.
    explicit WorkbookFile(int sheets);
    WorkbookFile(const std::string& path, bool isReadOnly);

    bool IsReadOnly() const;
    int CountSheets() const { return static_cast<int>(sheets_.size()); }
    const std::string& NameOfSheet(int sheet) const { return sheets_.at(sheet - 1).name; }
    void AddSheets(int count);
    // An error when there is no such sheet.
    void CheckSheet(int sheet) const;

    // The last one in use; 0 for none.
    int LastRow(int sheet) { return Cells(sheet).LastRow(); }
    // Whether that part of a row has cells, which may be empty.
    bool HasCells(int sheet, const CellRange& places) { return Cells(sheet).HasCells(places); }
    bool HasFormula(int sheet, CellPlace place) { return Cells(sheet).HasFormula(place); }
    bool HasMergedCells(int sheet) { return Cells(sheet).HasMerged(); }
    // The cell whose value stands for this one's; the cell itself unless they are merged.
    CellPlace ShownCell(int sheet, CellPlace place) { return Cells(sheet).ShownCell(place); }
    // What the cell holds, as a text. Of the formats of numbers, only those for dates count.
    QarUnicodeString Text(int sheet, CellPlace place);
    // A number, text or Boolean, or empty. A formula without result is an error, but only the first one in its row or
    // column: there may be any number of them.
    any Value(int sheet, CellPlace place);

    // What is typed into a cell with text format stays a text. A cell without an own format has that of its row or
    // column.
    bool HasTextFormat(int sheet, CellPlace place);
    bool HasDateFormat(int sheet, CellPlace place);
    // How numbers are shown: "General", "0.0 \"mm\"".
    const QarUnicodeString& NumberFormat(int sheet, CellPlace place);
    // Null when its cells have several.
    const QarUnicodeString* NumberFormatOfColumn(int sheet, int column);
    void SetTextFormat(int sheet, CellPlace place);
    void SetGeneralFormat(int sheet, CellPlace place);
    // As if it was typed: "=" begins a formula, "'" a text.
    void Enter(int sheet, CellPlace place, const QarUnicodeString& typed);
    void SetValue(int sheet, CellPlace place, const any& value);
    // Without "=" in front.
    void SetFormula(int sheet, CellPlace place, const QarUnicodeString& formula);

    // The former file stays until the new one is complete.
    void Save();
    void SaveAs(const std::string& path, bool mayHaveMacros);

  private:
    // A table inside a worksheet. Formulas can name its columns, and the cells in their own row of it.
    struct Table {
        WorkbookPackage::Part* part = nullptr;
        std::string name = {};
        CellRange cells = {};
        bool hasNames = true, hasTotals = false;
    };
    struct Sheet {
        std::string name, part;
        std::unique_ptr<Worksheet> cells = {}; // when they were asked for
        std::optional<std::vector<Table>> tables = {};
        std::unordered_map<int, int> firstInRow = {}, firstInColumn = {}; // that was asked of those without result
    };

    void AddStyles();
    // Null for a chart.
    Worksheet* FindCells(Sheet& sheet);
    Worksheet& Cells(int sheet);
    CellStyles& Styles();
    void SetStyle(int sheet, CellPlace place, int style);
    void RefuseLocked(int sheet, CellPlace place);
    const QarUnicodeString& SharedText(std::string_view number, CellPlace place);
    void ReportMissingResult(Sheet& sheet, CellPlace place);
    // Some libraries store 0 for every formula, and leave it to spreadsheet programs to compute them.
    bool AreResultsMadeUp();
    void DropMadeUpResults();
    std::vector<Table>& Tables(Sheet& sheet);
    // What is written directly below a table becomes a row of it, as when somebody types it. Tables of a protected
    // worksheet stay as they are.
    void GrowTable(int sheet, CellPlace written);
    // Empties the cell that is to be written, and gives it.
    pugi::xml_node Prepare(int sheet, CellPlace place);
    void DropStaleResults();
    void AskForComputing();
    void DropCalculationChain();
    void Store(const std::string& path);

    std::string path_;
    bool isReadOnly_ = false;
    WorkbookPackage package_;
    std::string workbook_; // name of its main part
    std::vector<Sheet> sheets_;
    std::unique_ptr<CellStyles> styles_;
    std::optional<std::vector<QarUnicodeString>> sharedTexts_;
    std::optional<bool> areResultsMadeUp_;
    std::vector<WrittenCell> written_; // since stale results were dropped
    bool haveFormulasChanged_ = false, isComputingNeeded_ = false;
};
