#pragma once

#include "OtherProgram.h"

#include <optional>

// A parameter and its column.
struct SheetColumn {
    struct Value {
        std::string typed, held; // as the user writes it, and the text, or the number in the column's unit
    };
    std::string name, type, unit;
    bool isUnitInHeader;
    std::vector<Value> values;

    bool IsText() const { return type == "String"; }
    std::string Header() const { return isUnitInHeader ? name + " (" + unit + ")" : name; }
    std::string CellUnit() const { return isUnitInHeader ? "" : unit; }
    // Whether `shown` is that value with this unit.
    bool IsShownAs(const std::string& shown, const std::string& shownUnit, const std::string& value) const;
};

// A text file or workbook that design tables write, and what it should hold. Its rows stand below the names of the
// columns or, transposed, beside them.
class SheetFile
{
  public:
    using Cells = OtherProgram::Cells;

    SheetFile(const std::filesystem::path& folder, bool isText, bool isTransposed,
              std::vector<const SheetColumn*> columns);

    std::string Name() const { return isText_ ? "sizes.txt" : "sizes.xlsx"; }
    const std::vector<const SheetColumn*>& Columns() const { return columns_; }
    bool IsTransposed() const { return isTransposed_; }
    // Of these rows, those that a table sees: an empty one ends it.
    int CountRows(const Cells& rows) const;
    // Whether a table gets none of the rows behind that place, counted from 0, when a new one stands there.
    bool EndsBehind(const Cells& rows, int place) const;
    bool CanHold(const std::vector<std::string>& row) const;
    bool CanHold(const std::string& text) const { return !isText_ || text.find('\t') == text.npos; }

    // As other programs do it.
    void Write(const Cells& rows);
    void RemoveRow(int row, const Cells& rest);

    // How the file differs from these rows.
    std::string Compare(const Cells& rows);

  private:
    bool EndsTable(const std::vector<std::string>& row) const;
    Cells Read();

    const std::filesystem::path folder_;
    const bool isText_, isTransposed_;
    const std::vector<const SheetColumn*> columns_;
    std::optional<OtherProgram> other_; // for workbooks
};

// A sheet reads truth values as such, also where they are texts.
std::string AsSheetsRead(const std::string& text);
