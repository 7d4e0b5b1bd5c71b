/*
 * Indexes the cell elements of a sheet's XML by row and column, then answers questions about them
 * and edits them through that index. The constructor reads rows, column styles, merged ranges and
 * protection once; later calls use handles into the same document, so new elements must go into
 * the XML and the index together. Style counts and shared formulas are gathered only on first
 * need. Clear and DropResult end in SetChanged, which marks the part and throws the style counts
 * away. Clear also hands a shared formula on to the next cell that uses it.
 */
#include "Worksheet.h"

#include "FormulaReferences.h"
#include "WorkbookError.h"
#include "XmlElements.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <sstream>
#include <string_view>

namespace
{
[[noreturn]] void FailAsDamaged(const std::string& where)
{
    throw WorkbookError("The workbook is damaged at " + where +
                        ". Open it in a spreadsheet program, and save it again.");
}

// Rows and cells may leave out where they are: then they follow the former one.
int RowNumber(pugi::xml_node row, int former)
{
    // After row 5, a row without "r" is row 6. An unreadable number becomes 0, which ReadRow
    // rejects.
    const pugi::xml_attribute number = row.attribute("r");
    return number ? number.as_int() : former + 1;
}

// A formula without a stored result counts as filled, a cell that only has a style does not.
bool IsFilled(pugi::xml_node cell) { return Child(cell, "v") || Child(cell, "is") || Child(cell, "f"); }

constexpr int noStyle = -1;

bool IsTrue(const char* flag) { return std::string_view(flag) == "1" || std::string_view(flag) == "true"; }
} // namespace

Worksheet::Worksheet(WorkbookPackage::Part& part) : part_(part), data_(Child(part.xml.document_element(), "sheetData"))
{
    // Carried from row to row, since a row without a number depends on the one before it.
    int number = 0;
    for (pugi::xml_node row = Child(data_, "row"); row; row = Next(row, "row")) {
        number = RowNumber(row, number);
        ReadRow(number, row);
    }
    for (const pugi::xml_node columns : Child(part.xml.document_element(), "cols").children())
        if (const pugi::xml_attribute style = columns.attribute("style"))
            columnStyles_.push_back(
                {columns.attribute("min").as_int(), columns.attribute("max").as_int(), style.as_int()});
    for (const pugi::xml_node node : Child(part.xml.document_element(), "mergeCells").children()) {
        const CellRange range = CellRange::Read(node.attribute("ref").value());
        // Row 0 marks a range without a usable place; such an entry is skipped instead of failing
        // the whole sheet.
        if (!range.first.row || !range.last.row) continue;
        // The id must be the position that the range is about to get in `merged_`, so this comes
        // before the push_back.
        placesOfMerged_.Add(range, static_cast<int>(merged_.size()));
        merged_.push_back(range);
    }
    ReadProtection(part.xml.document_element());
}

void Worksheet::ReadProtection(pugi::xml_node sheet)
{
    isProtected_ = Child(sheet, "sheetProtection").attribute("sheet").as_bool();
    for (const pugi::xml_node ranges : Child(sheet, "protectedRanges").children()) {
        // A range that asks for a password or names certain users isn't open to all. Its list is
        // then read as empty, and its cells stay protected.
        const bool isForSome = ranges.attribute("password") || ranges.attribute("hashValue") ||
                               ranges.attribute("securityDescriptor") || ranges.first_child();
        std::istringstream list(isForSome ? "" : ranges.attribute("sqref").value());
        for (std::string range; list >> range;) openToAll_.push_back(CellRange::Read(range));
    }
}

void Worksheet::ReadRow(int number, pugi::xml_node node)
{
    // The emplace fails when the row number is already there, so two rows with one number count as
    // damage.
    const auto [found, isNew] = rows_.emplace(number, Row{node, {}});
    if (!isNew || number < 1 || number > mostRows) FailAsDamaged("row " + std::to_string(number));
    // A row's style only counts with customFormat. Otherwise the handle stays null, and
    // StyleAround goes on to the columns.
    if (IsTrue(node.attribute("customFormat").value())) found->second.style = node.attribute("s");

    std::vector<Cell>& cells = found->second.cells;
    CellPlace place{number, 0};
    for (pugi::xml_node cell = Child(node, "c"); cell; cell = Next(cell, "c")) {
        const pugi::xml_attribute reference = cell.attribute("r");
        // A cell without "r" stands right of the former one: after C4 comes D4. The column starts
        // at 0, so a first cell without "r" is in column 1.
        place = reference ? CellPlace::Read(reference.value()) : CellPlace{number, place.column + 1};
        if (place.row != number || !place.IsInside()) FailAsDamaged("row " + std::to_string(number));
        cells.push_back({place.column, cell});

        const CellRange array = ArrayRange(Child(cell, "f"));
        // One-cell arrays are left out, as that cell has the formula element itself. The id is 0
        // throughout because only being in some range matters here.
        if (array.first != array.last && array.first.row && array.last.row) arrays_.Add(array, 0);
    }
    // The binary searches need this order, and it puts cells with the same column side by side for
    // the check below.
    std::ranges::sort(cells, {}, &Cell::column);
    if (std::ranges::adjacent_find(cells, {}, &Cell::column) != cells.end())
        FailAsDamaged("row " + std::to_string(number));
}

pugi::xml_node Worksheet::Find(CellPlace place) const
{
    const auto row = rows_.find(place.row);
    return row == rows_.end() ? pugi::xml_node() : FindIn(row->second, place.column);
}

pugi::xml_node Worksheet::FindIn(const Row& row, int column)
{
    // Most rows have no gaps.
    const std::size_t guess = static_cast<std::size_t>(column) - 1;
    // Without gaps, column 3 is at index 2. Column 0 wraps round to a huge index and fails the
    // size check.
    if (guess < row.cells.size() && row.cells[guess].column == column) return row.cells[guess].node;
    const auto cell = std::ranges::lower_bound(row.cells, column, {}, &Cell::column);
    return cell != row.cells.end() && cell->column == column ? cell->node : pugi::xml_node();
}

bool Worksheet::HasCells(const CellRange& places) const
{
    const auto row = rows_.find(places.first.row);
    if (row == rows_.end()) return false;
    // Only the first cell at or right of the range's start matters. For columns 3 to 6 in a row
    // with cells in 2 and 7, that is 7, so there are none. Only the range's first row is looked
    // at.
    const auto cell = std::ranges::lower_bound(row->second.cells, places.first.column, {}, &Cell::column);
    return cell != row->second.cells.end() && cell->column <= places.last.column;
}

pugi::xml_node Worksheet::Make(CellPlace place)
{
    if (const pugi::xml_node known = Find(place)) return known;
    if (!place.IsInside())
        throw WorkbookError("A sheet has no cell in row " + std::to_string(place.row) + ", column " +
                            std::to_string(place.column) + ".");
    Row& row = MakeRow(place.row);
    // The same position serves the XML and the vector, so both stay in column order. The XML comes
    // first, because the insert into the vector makes `next` invalid.
    const auto next = std::ranges::lower_bound(row.cells, place.column, {}, &Cell::column);
    pugi::xml_node cell = next == row.cells.end() ? Append(row.node, "c") : InsertBefore(next->node, "c");
    SetAttribute(cell, "r", place.Text());
    // Writes the look that the place had from its row or column into the new cell itself.
    if (const int style = StyleAround(row, place.column); style != noStyle)
        SetAttribute(cell, "s", std::to_string(style));
    row.cells.insert(next, {place.column, cell});
    row.node.remove_attribute("spans"); // may be left out, but not be wrong
    Extend(place);
    return cell;
}

Worksheet::Row& Worksheet::MakeRow(int number)
{
    const auto next = rows_.lower_bound(number);
    if (next != rows_.end() && next->first == number) return next->second;
    // `next` is the first higher row: with rows 2 and 7, a new row 5 goes before 7, and a row 9
    // goes to the end. References to rows stay valid, as a map doesn't move its entries.
    pugi::xml_node row = next == rows_.end() ? Append(data_, "row") : InsertBefore(next->second.node, "row");
    SetAttribute(row, "r", std::to_string(number));
    return rows_.emplace_hint(next, number, Row{row, {}})->second;
}

int Worksheet::Style(CellPlace place) const
{
    // An empty row has no style and no cells, so the column's style decides where the sheet has no
    // row element.
    static const Row missing;
    const auto row = rows_.find(place.row);
    return StyleIn(row == rows_.end() ? missing : row->second, place.column);
}

std::set<int> Worksheet::StylesOfColumn(int column)
{
    if (ownStyles_.empty()) FindOwnStyles();
    // This is a copy, so the styles added below don't get into the kept counts.
    auto [styles, cells] = ownStyles_[column];
    // With 10 rows and 10 styled cells in the column, no row or column style shows through. With
    // 9, one place takes its look from elsewhere, so the row styles are added, without finding out
    // which row it is.
    if (cells == rows_.size()) return styles;
    const OwnStyles& rows = ownStyles_[0];
    styles.insert(rows.styles.begin(), rows.styles.end());
    // Some row has no style either, so the column's own may show; this can add -1.
    if (rows.cells < rows_.size()) styles.insert(StyleAround({}, column));
    return styles;
}

void Worksheet::FindOwnStyles()
{
    const auto note = [&](int column, pugi::xml_attribute style) {
        if (!style) return;
        // Columns start at 1, which leaves key 0 for the rows. A row has at most one cell per
        // column, so a count never exceeds the number of rows.
        OwnStyles& own = ownStyles_[column];
        own.styles.insert(style.as_int());
        ++own.cells;
    };
    for (const auto& [number, row] : rows_) {
        note(0, row.style);
        for (const Cell& cell : row.cells) note(cell.column, cell.node.attribute("s"));
    }
}

int Worksheet::StyleIn(const Row& row, int column) const
{
    const pugi::xml_attribute own = FindIn(row, column).attribute("s");
    return own ? own.as_int() : StyleAround(row, column);
}

int Worksheet::StyleAround(const Row& row, int column) const
{
    if (row.style) return row.style.as_int();
    // Where column ranges overlap, the first one in the file wins.
    const auto found = std::ranges::find_if(
        columnStyles_, [&](const ColumnStyle& each) { return each.first <= column && column <= each.last; });
    return found == columnStyles_.end() ? noStyle : found->style;
}

void Worksheet::Extend(CellPlace place)
{
    pugi::xml_attribute dimension = Child(part_.xml.document_element(), "dimension").attribute("ref");
    CellRange range = CellRange::Read(dimension.value());
    // A dimension that is missing or can't be read is left as it is.
    if (!dimension || !range.first.row || !range.last.row || range.Contains(place)) return;
    range.Include(place);
    dimension.set_value(range.Text().c_str());
}

bool Worksheet::GivesEmptyText(pugi::xml_node cell)
{
    const pugi::xml_node result = Child(cell, "v");
    // The "v" element must be there but empty, with the type "str". A cell without "v" has no
    // stored result at all and gives false.
    return result && TextOf(result).empty() && std::string_view(cell.attribute("t").value()) == "str";
}

CellRange Worksheet::ArrayRange(pugi::xml_node formula)
{
    const std::string_view kind = formula.attribute("t").value();
    const bool isArray = kind == "array" || kind == "dataTable";
    return isArray ? CellRange::Read(formula.attribute("ref").value()) : CellRange();
}

// The other cells of an array have values but no formula element, so the range index must be asked
// as well.
bool Worksheet::HasFormula(CellPlace place) { return Child(Find(place), "f") || IsPartOfArray(place); }

// The id of the range with the cell. None when there is none.
static std::optional<int> FindRange(RangeIndex& ranges, CellPlace place)
{
    // A limit on the work of the index, so that a file with masses of ranges ends in an error
    // instead of an endless wait.
    constexpr std::int64_t mostSteps = 1'000'000'000;
    if (ranges.Steps() > mostSteps)
        throw WorkbookError("The workbook is damaged: it has too many array formulas or merged cells.");
    std::optional<int> found;
    ranges.Visit(place, [&](int id) {
        found = id;
        return false;
    });
    return found;
}

bool Worksheet::IsPartOfArray(CellPlace place) { return FindRange(arrays_, place).has_value(); }

int Worksheet::LastRow() const
{
    // Goes from the highest row down and passes over rows whose cells only have styles.
    for (const auto& [number, row] : std::views::reverse(rows_))
        if (std::ranges::any_of(row.cells, IsFilled, &Cell::node)) return number;
    return 0;
}

bool Worksheet::HasOnlyZeros() const
{
    const auto hasOther = [](const Cell& cell) {
        // A formula without a stored result gives an empty text, which isn't zero, so the sheet
        // fails the test. A sheet without formulas passes it.
        return Child(cell.node, "f") && !IsZero(TextOf(Child(cell.node, "v")));
    };
    return std::ranges::none_of(rows_,
                                [&](const auto& row) { return std::ranges::any_of(row.second.cells, hasOther); });
}

bool Worksheet::IsFree(const CellRange& row) const
{
    for (CellPlace place = row.first; place.column <= row.last.column; ++place.column)
        if (IsFilled(Find(place))) return false;
    // Merged ranges need their own check, since their cells may be empty or have no element.
    return std::ranges::none_of(merged_, [&](const CellRange& merged) { return merged.Overlaps(row); });
}

bool Worksheet::IsProtected(CellPlace place) const
{
    return isProtected_ &&
           std::ranges::none_of(openToAll_, [&](const CellRange& open) { return open.Contains(place); });
}

CellPlace Worksheet::ShownCell(CellPlace place)
{
    const std::optional<int> range = FindRange(placesOfMerged_, place);
    return range ? merged_[*range].first : place;
}

bool Worksheet::Clear(CellPlace place, pugi::xml_node cell)
{
    const pugi::xml_node formula = Child(cell, "f");
    // Must come before the removal: the heir's formula is made from this one's text and range, and
    // the first search for shared formulas has to find it still in place.
    if (formula) PassOn(place, formula);
    for (const char* name : {"f", "v", "is"})
        while (const pugi::xml_node content = Child(cell, name)) RemoveElement(content);
    // These attributes describe the value that is gone. A left-over type would be applied to the
    // next value written here.
    for (const char* name : {"t", "cm", "vm"}) cell.remove_attribute(name);
    SetChanged();
    // The handle stays non-null after its element is removed, so it still tells whether there was
    // a formula.
    return !formula.empty();
}

bool Worksheet::DropResult(pugi::xml_node cell)
{
    const pugi::xml_node result = Child(cell, "v");
    if (!result) return false;
    RemoveElement(result);
    // Unlike in Clear, "cm" stays, because it belongs to the formula, which is kept.
    for (const char* name : {"t", "vm"}) cell.remove_attribute(name);
    SetChanged();
    return true;
}

bool Worksheet::DropAllResults()
{
    bool hasDropped = false;
    // HasFormula also finds the cells that an array fills. The |= calls DropResult for each of
    // them, even after the first success.
    for (const auto& [number, row] : rows_)
        for (const Cell& cell : row.cells)
            if (HasFormula({number, cell.column})) hasDropped |= DropResult(cell.node);
    return hasDropped;
}

void Worksheet::FindSharedFormulas()
{
    areSharedFormulasKnown_ = true;
    std::map<std::string, SharedFormula*> byNumber;
    for (const auto& [number, row] : rows_) {
        for (const Cell& cell : row.cells) {
            const pugi::xml_node formula = Child(cell.node, "f");
            if (!formula || std::string_view(formula.attribute("t").value()) != "shared") continue;
            const std::string shared = formula.attribute("si").value();
            // The cell with the text owns the formula. Later cells with the same number and no
            // text are its followers. The pointers into the map stay valid while it grows.
            if (!TextOf(formula).empty())
                byNumber[shared] = &(sharedFormulas_[{number, cell.column}] = {shared, {}});
            else if (const auto first = byNumber.find(shared); first != byNumber.end())
                first->second->others.push_back({number, cell.column});
        }
    }
    // Reversed, so that PassOn can take the nearest follower off the end cheaply.
    for (auto& [place, formula] : sharedFormulas_) std::ranges::reverse(formula.others);
}

// The cell loses its formula. If others share that, the next one gets its text.
void Worksheet::PassOn(CellPlace place, pugi::xml_node formula)
{
    if (std::string_view(formula.attribute("t").value()) != "shared") return;
    if (!areSharedFormulasKnown_) FindSharedFormulas();
    const auto known = sharedFormulas_.find(place);
    // Followers aren't keys here. Clearing one needs no heir, and its stale entry in `others` is
    // skipped when its turn comes.
    if (known == sharedFormulas_.end()) return;
    SharedFormula shared = std::move(known->second);
    sharedFormulas_.erase(known);

    while (!shared.others.empty()) {
        const CellPlace next = shared.others.back();
        shared.others.pop_back();
        pugi::xml_node heir = Child(Find(next), "f"); // none when another formula or value was written meanwhile
        // A cell that now has no formula, or one with another number, can't inherit.
        if (heir.attribute("si").value() != shared.number) continue;
        CellRange range = CellRange::Read(formula.attribute("ref").value());
        // The range shrinks to begin at the heir. When A1 of A1:A5 goes, A2:A5 is left; C3:F3
        // becomes D3:F3. With several rows the left column stays, as lower rows may still use it:
        // B2:D4 with heir C2 remains B2:D4.
        range.first = range.first.row == range.last.row ? next : CellPlace{next.row, range.first.column};
        SetAttribute(heir, "ref", range.Text());
        // The text is relative to its cell, so it moves by the same distance: from A1 to A2 that
        // is 1 row and 0 columns.
        heir.text().set(MovedFormula(TextOf(formula), next.row - place.row, next.column - place.column).c_str());
        // The heir now owns the remaining followers, so clearing it later passes the formula on
        // again.
        sharedFormulas_[next] = std::move(shared);
        return;
    }
}
