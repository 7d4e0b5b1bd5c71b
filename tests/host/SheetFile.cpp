/*
 * Writes a design table's sheet the way another program would, and compares the file with the rows
 * expected in it. Rows are plain texts in the order of the columns; Stored turns them into cells,
 * where a leading quote marks a text. Workbooks go through OtherProgram, while text files are
 * written and parsed here, with tabs between cells. Transposing happens only at the file's edge,
 * so the callers' rows keep the same shape in both layouts.
 */
#include "SheetFile.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <sstream>

std::string AsSheetsRead(const std::string& text) { return text == "TRUE" ? "true" : text; }

bool SheetColumn::IsShownAs(const std::string& shown, const std::string& shownUnit, const std::string& value) const
{
    if (IsText() || value.empty()) return AsSheetsRead(shown) == AsSheetsRead(value);
    char* end = nullptr;
    const double number = std::strtod(shown.c_str(), &end), expected = std::stod(value);
    // At least one digit has to be read, and what follows must be exactly the unit: "10mm" leaves
    // "mm". The tolerance is relative, so an expected 0 has to be met exactly.
    return end != shown && end == shownUnit && std::abs(number - expected) <= 1e-8 * std::abs(expected);
}

SheetFile::SheetFile(const std::filesystem::path& folder, bool isText, bool isTransposed,
                     std::vector<const SheetColumn*> columns)
    : folder_(folder), isText_(isText), isTransposed_(isTransposed), columns_(std::move(columns))
{
    if (!isText) other_.emplace(folder);
}

int SheetFile::CountRows(const Cells& rows) const
{
    const auto end = std::ranges::find_if(rows, [&](const auto& row) { return EndsTable(row); });
    return static_cast<int>(end - rows.begin());
}

bool SheetFile::EndsTable(const std::vector<std::string>& row) const
{
    // A transposed table ends at the first empty leading cell, even if others are filled; an
    // upright one needs a wholly empty row. A transposed row must have at least one cell, because
    // of front().
    return isTransposed_ ? row.front().empty() : std::ranges::all_of(row, &std::string::empty);
}

bool SheetFile::EndsBehind(const Cells& rows, int place) const
{
    return place + 1 >= std::ssize(rows) || EndsTable(rows[place + 1]);
}

bool SheetFile::CanHold(const std::vector<std::string>& row) const
{
    return !EndsTable(row) && std::ranges::all_of(row, [&](const std::string& text) { return CanHold(text); });
}

// Cells as OtherProgram has them: a text has a quote in front.

static bool IsNumber(const SheetColumn& column) { return !column.IsText() && column.CellUnit().empty(); }

static std::string Stored(const std::string& value, const SheetColumn& column)
{
    // With the unit in the header, 5 is stored as the bare number 5. Otherwise the unit makes it a
    // text, "5mm" with a quote in front. An empty value stays an empty cell, without the mark.
    return value.empty() ? "" : (IsNumber(column) ? "" : "\"") + value + column.CellUnit();
}

static SheetFile::Cells Transposed(const SheetFile::Cells& lines)
{
    // The first line sets the number of new lines, so no other may be longer.
    SheetFile::Cells transposed(lines.front().size());
    for (const std::vector<std::string>& line : lines)
        for (std::size_t i = 0; i < line.size(); ++i) transposed[i].push_back(line[i]);
    return transposed;
}

// In text files, cells with quotes or commas stand in quotes.

static std::string Quoted(const std::string& text)
{
    if (text.find_first_of("\",") == text.npos) return text;
    std::string cell = "\"";
    // Quotes inside are doubled: 5" becomes "5""".
    for (const char sign : text) cell.append(sign == '"' ? 2 : 1, sign);
    return cell + "\"";
}

static std::string Unquoted(const std::string& cell)
{
    if (!cell.starts_with('"')) return cell;
    std::string text;
    for (std::size_t i = 1; i + 1 < cell.size(); ++i) text += cell[cell[i] == '"' ? ++i : i];
    // Quoting the result again has to give the same cell. Needless or undoubled quotes thus get a
    // remark that makes the comparison fail.
    return Quoted(text) == cell ? text : cell + " (wrong quotes)";
}

void SheetFile::Write(const Cells& rows)
{
    Cells lines(1);
    for (const SheetColumn* column : columns_) lines.front().push_back("\"" + column->Header());
    for (const std::vector<std::string>& row : rows) {
        lines.emplace_back();
        for (std::size_t i = 0; i < row.size(); ++i) lines.back().push_back(Stored(row[i], *columns_[i]));
    }
    // The names are in the first line by now, so they turn into the first column.
    if (isTransposed_) lines = Transposed(lines);
    if (!isText_) return other_->Write(Name(), lines);
    std::ofstream file(folder_ / Name());
    for (const std::vector<std::string>& line : lines)
        for (std::size_t i = 0; i < line.size(); ++i)
            file << Quoted(line[i].substr(line[i].starts_with('"'))) << (i + 1 < line.size() ? '\t' : '\n');
}

void SheetFile::RemoveRow(int row, const Cells& rest)
{
    const int line = row + 2; // behind the names, from 1
    if (isText_)
        Write(rest);
    else if (isTransposed_)
        other_->RemoveColumn(Name(), line);
    else
        other_->RemoveLine(Name(), line);
}

SheetFile::Cells SheetFile::Read()
{
    if (!isText_) return other_->Read(Name());
    Cells cells;
    std::ifstream file(folder_ / Name());
    for (std::string line; std::getline(file, line);) {
        cells.emplace_back();
        std::istringstream rest(line);
        // An empty cell at the end of a line yields no entry here; Compare reads such a missing
        // cell as empty.
        for (std::string cell; std::getline(rest, cell, '\t');) cells.back().push_back(Unquoted(cell));
    }
    return cells;
}

std::string SheetFile::Compare(const Cells& rows)
{
    const Cells cells = Read();
    const auto at = [&](std::size_t line, std::size_t place) {
        if (isTransposed_) std::swap(line, place);
        return line < cells.size() && place < cells[line].size() ? cells[line][place] : std::string();
    };
    std::string differences;
    for (std::size_t row = 0; row < rows.size(); ++row)
        for (std::size_t i = 0; i < columns_.size(); ++i) {
            const SheetColumn& column = *columns_[i];
            const std::string cell = at(row + 1, i), &value = rows[row][i];
            const bool isText = !isText_ && cell.starts_with('"');
            // In a workbook, a number must be stored as a number and everything else as a text.
            // Text files can't tell the two apart, and an empty value fits either.
            const bool isOfItsKind = isText_ || value.empty() || isText != IsNumber(column);
            if (isOfItsKind && column.IsShownAs(cell.substr(isText), column.CellUnit(), value)) continue;
            differences += "row " + std::to_string(row + 1) + " has " + cell + " as " + column.name + " instead of " +
                           Stored(value, column) + "\n";
        }
    return differences;
}
