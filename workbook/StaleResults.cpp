/*
 * Works out which stored formula results may depend on written cells, and takes them away. The
 * constructor numbers formulas and defined names and files each number under the cells, tables and
 * names it refers to; DropResults then starts from the written cells and follows those links until
 * nothing new is found. Where a reference can't be told, the dependent counts as stale whatever
 * was written. The work is counted in steps_, and once mostSteps is reached the search ends and
 * all results go.
 */
#include "StaleResults.h"

#include "FormulaReferences.h"
#include "RangeIndex.h"
#include "XmlElements.h"

#include <algorithm>
#include <cstdint>
#include <string_view>
#include <unordered_map>
#include <utility>

namespace
{
// Beyond that all results count as stale. A shared formula can make a small file need any number of references.
constexpr std::int64_t mostSteps = 200'000'000, stepsOfReference = 40;

using Kind = FormulaReference::Kind;

struct Size {
    int height = 0, width = 0;

    void Include(const CellRange& range)
    {
        height = std::max(height, range.last.row - range.first.row + 1);
        width = std::max(width, range.last.column - range.first.column + 1);
    }
};

// At least that large, from the same first cell on.
CellRange Resized(CellRange range, Size size)
{
    auto& [first, last] = range;
    // The lower bound keeps the range from shrinking, so a size of 0 leaves it as it is: C1 with 9
    // rows becomes C1:C9, but C1:C12 stays.
    last.row = std::clamp(first.row + size.height - 1, last.row, mostRows);
    last.column = std::clamp(first.column + size.width - 1, last.column, mostColumns);
    return range;
}

// Programs don't agree whether a single cell begins a row or a column.
CellRange ResizedVector(const CellRange& range, Size size)
{
    const int length = std::max(size.height, size.width);
    // A single cell is both, so it grows both ways: A1 with length 5 becomes A1:E5. A block of
    // several rows and columns is neither and keeps its size.
    const bool isRow = range.first.row == range.last.row, isColumn = range.first.column == range.last.column;
    return Resized(range, {isColumn ? length : 0, isRow ? length : 0});
}

// Dependents are known by their index in dependents_, which the range indexes, the lists of users,
// unclear_ and marked_ hold. An object serves for one DropResults, since following takes links
// out.
class Dependencies
{
  public:
    Dependencies(const std::vector<NamedWorksheet>& sheets, pugi::xml_node definedNames)
        : sheets_(sheets), references_(sheets.size())
    {
        for (std::size_t i = 0; i < sheets.size(); ++i) {
            // Keys are in upper case, and the numbers are those of the list, by which references_
            // and WrittenCell count too.
            sheetNumbers_[UpperCase(sheets[i].name)] = static_cast<int>(i);
            for (const auto& [name, cells] : sheets[i].tables) tables_[UpperCase(name)] = {static_cast<int>(i), cells};
        }
        // First all names, since they may refer to each other.
        for (const pugi::xml_node name : definedNames.children()) usersOfNames_[NameOf(name)];
        for (const pugi::xml_node name : definedNames.children()) AddName(name);
        // Formulas come last: the sizes of their references may be those of named cells, which
        // AddName has to find first.
        for (std::size_t i = 0; i < sheets.size(); ++i)
            if (sheets[i].cells) AddFormulas(static_cast<int>(i));
    }

    bool DropResults(const std::vector<WrittenCell>& written)
    {
        for (const int dependent : unclear_) Mark(dependent);
        for (const WrittenCell& cell : written) MarkUsers(cell.sheet, cell.place);
        // A dependent gets into marked_ once at most, so formulas that refer to each other in a
        // circle don't keep this going.
        while (!marked_.empty() && steps_ < mostSteps) {
            const int next = marked_.back();
            marked_.pop_back();
            Follow(dependents_[next]);
        }
        // The links or the search may be incomplete then, even when the constructor reached the
        // limit, so no single result can be kept.
        if (steps_ >= mostSteps) DropAllResults();
        return hasDropped_;
    }

  private:
    // A formula with the cells that it gives a value, or a defined name.
    struct Dependent {
        // A formula has an empty name, by which Follow tells the two apart; a defined name keeps
        // row 0 in its cells, which AddOwnRow looks for.
        int sheet = 0;
        CellRange cells = {};
        std::string name = {};
        bool isMarked = false;
    };
    // The first cell of a shared formula, and what it refers to.
    struct SharedFormula {
        CellPlace place;
        std::vector<FormulaReference> references;
    };

    struct TableCells {
        int sheet = 0;
        CellRange range = {};
    };

    static std::string NameOf(pugi::xml_node definedName) { return UpperCase(definedName.attribute("name").value()); }

    void AddName(pugi::xml_node definedName)
    {
        const int dependent = Add({.name = NameOf(definedName)});
        const std::vector<FormulaReference> references = ReadReferences(TextOf(definedName));
        // A name with references that aren't fixed means other cells wherever it is used.
        const auto isFixed = [](const ReferenceCorner& corner) {
            // $B$5 is fixed, and so is $B without a row; $B5 isn't, since its row moves with the
            // user.
            return (!corner.row || corner.isRowFixed) && (!corner.column || corner.isColumnFixed);
        };
        const bool isClear = std::ranges::all_of(references, [&](const FormulaReference& reference) {
            if (reference.kind != Kind::Cells) return !IsOfTable(reference); // whose columns aren't known
            return !reference.name.empty() && isFixed(reference.first) && isFixed(reference.last);
        });
        // Its references needn't be added: DropResults marks it in any case, and Follow then marks
        // its users.
        if (!isClear) return unclear_.push_back(dependent);
        // The -1 is not used as an index, since isClear has made sure that all cells name their
        // worksheet.
        AddReferences(dependent, -1, references);
        if (references.size() == 1 && references[0].kind == Kind::Cells)
            namedCells_[NameOf(definedName)].push_back(references[0]);
    }

    void AddFormulas(int sheet)
    {
        std::unordered_map<std::string, SharedFormula> shared;
        for (const auto& [row, content] : sheets_[sheet].cells->Rows())
            for (const Worksheet::Cell& cell : content.cells)
                if (const pugi::xml_node formula = Child(cell.node, "f"))
                    AddFormula(sheet, {row, cell.column}, formula, shared);
    }

    void AddFormula(int sheet, CellPlace place, pugi::xml_node formula,
                    std::unordered_map<std::string, SharedFormula>& shared)
    {
        if (steps_ >= mostSteps) return;
        const std::string text = TextOf(formula);
        const CellRange array = Worksheet::ArrayRange(formula);
        // An array formula stands in one cell but gives values to its whole range, all of which
        // has to be followed.
        const int dependent = Add({.sheet = sheet, .cells = array.Contains(place) ? array : CellRange{place, place}});

        if (std::string_view(formula.attribute("t").value()) == "shared") {
            SharedFormula& first = shared[formula.attribute("si").value()];
            // The cell with the text sets the start for those without: when B2 refers to A2, B5 is
            // 3 rows further on and refers to A5.
            if (!text.empty()) first = {place, ReadReferences(text)};
            if (!first.place.row) unclear_.push_back(dependent);
            AddReferences(dependent, sheet, first.references, place.row - first.place.row,
                          place.column - first.place.column);
        } else {
            if (text.empty()) unclear_.push_back(dependent);
            AddReferences(dependent, sheet, ReadReferences(text));
        }
    }

    int Add(Dependent dependent)
    {
        dependents_.push_back(std::move(dependent));
        return static_cast<int>(dependents_.size()) - 1;
    }

    // The references were read from a formula that stands so many rows and columns before this one.
    void AddReferences(int dependent, int sheet, const std::vector<FormulaReference>& references, int rows = 0,
                       int columns = 0)
    {
        for (const FormulaReference& reference : references) {
            steps_ += stepsOfReference;
            AddReference(dependent, sheet, reference.Moved(rows, columns));
            // For C1 in SUMIF(A1:A9, 5, C1) the part of the list from begin to end holds A1:A9,
            // whose 9 rows make C1:C9. That is added beside the plain C1 from above.
            const auto& [begin, end, areLengths] = reference.sizes;
            if (begin == end) continue;
            Size size;
            bool isClear = !IsOfTable(reference); // where its column begins isn't known here
            for (std::size_t i = begin; i < end && steps_ < mostSteps; ++i, steps_ += stepsOfReference) {
                isClear &= !IsOfTable(references[i]);
                for (const FormulaReference& cells : CellsOf(references[i].Moved(rows, columns)))
                    size.Include(cells.Range());
            }
            if (!isClear) unclear_.push_back(dependent);
            for (const FormulaReference& cells : CellsOf(reference.Moved(rows, columns)))
                AddCells(dependent, sheet, cells.name,
                         areLengths ? ResizedVector(cells.Range(), size) : Resized(cells.Range(), size));
        }
    }

    // Also by its name alone, which means all of it.
    bool IsOfTable(const FormulaReference& reference) const
    {
        return reference.kind == Kind::Table || (reference.kind == Kind::Name && tables_.contains(reference.name));
    }

    void AddReference(int dependent, int sheet, const FormulaReference& reference)
    {
        if (reference.kind == Kind::Cells) return AddCells(dependent, sheet, reference.name, reference.Range());
        if (reference.kind == Kind::OwnRow) return AddOwnRow(dependent, reference.name);
        if (const auto table = tables_.find(reference.name); table != tables_.end())
            return references_[table->second.sheet].Add(table->second.range, dependent);
        const auto users = usersOfNames_.find(reference.name);
        // A function without a definition in the workbook adds nothing, but an unknown name or
        // table makes the dependent unclear.
        if (reference.kind != Kind::Anything && users != usersOfNames_.end())
            users->second.push_back(dependent);
        else if (reference.kind != Kind::Function)
            unclear_.push_back(dependent);
    }

    // The cells are in the formula's own worksheet unless another one is named.
    void AddCells(int dependent, int sheet, const std::string& name, const CellRange& range)
    {
        if (!name.empty()) {
            const auto named = sheetNumbers_.find(UpperCase(name));
            if (named == sheetNumbers_.end()) return unclear_.push_back(dependent);
            sheet = named->second;
        }
        references_[sheet].Add(range, dependent);
    }

    // The cells that are meant by the reference, or by the name in it. A name may stand for other cells on each
    // worksheet.
    std::vector<FormulaReference> CellsOf(const FormulaReference& reference) const
    {
        if (reference.kind == Kind::Cells) return {reference};
        const auto named = namedCells_.find(reference.name);
        return named == namedCells_.end() ? std::vector<FormulaReference>() : named->second;
    }

    // Adds the formula's row of the table, or of all worksheets when there is no such table.
    void AddOwnRow(int dependent, const std::string& table)
    {
        const auto& [first, last] = dependents_[dependent].cells;
        if (!first.row) return unclear_.push_back(dependent); // a name, whose users may stand anywhere
        if (const auto known = tables_.find(table); known != tables_.end()) {
            const auto& [sheet, range] = known->second;
            // Rows come from the formula, columns from the table: a formula in D7 with the table
            // A1:C20 needs A7:C7.
            return references_[sheet].Add({{first.row, range.first.column}, {last.row, range.last.column}}, dependent);
        }
        for (RangeIndex& references : references_) {
            references.Add({{first.row, 1}, {last.row, mostColumns}}, dependent);
            steps_ += stepsOfReference;
        }
    }

    void Mark(int dependent)
    {
        if (std::exchange(dependents_[dependent].isMarked, true)) return;
        marked_.push_back(dependent);
    }

    void MarkUsers(int sheet, CellPlace place)
    {
        if (steps_ >= mostSteps) return;
        RangeIndex& references = references_[sheet];
        // Steps() counts from the start of the index, so the old count is taken off and the new
        // one put on: 100 before and 130 after add 30.
        steps_ -= references.Steps();
        references.Visit(place, [&](int dependent) {
            Mark(dependent);
            // Takes the entry out of the tile: a marked dependent needs no second mark, and later
            // visits get shorter.
            return true;
        });
        steps_ += references.Steps();
    }

    void Follow(const Dependent& dependent)
    {
        if (!dependent.name.empty()) {
            // The list is emptied, so a second definition of the same name finds nothing left to
            // mark.
            for (const int user : std::exchange(usersOfNames_[dependent.name], {})) Mark(user);
            return;
        }
        Worksheet& sheet = *sheets_[dependent.sheet].cells;
        const auto& [first, last] = dependent.cells;
        auto row = sheet.Rows().lower_bound(first.row);
        for (; row != sheet.Rows().end() && row->first <= last.row; ++row, ++steps_) {
            const std::vector<Worksheet::Cell>& cells = row->second.cells;
            auto cell = std::ranges::lower_bound(cells, first.column, {}, &Worksheet::Cell::column);
            for (; cell != cells.end() && cell->column <= last.column; ++cell, ++steps_) {
                hasDropped_ |= sheet.DropResult(cell->node);
                // Also when there was no result to drop, since formulas that use this cell may
                // still have theirs.
                MarkUsers(dependent.sheet, {row->first, cell->column});
            }
        }
    }

    void DropAllResults()
    {
        for (const NamedWorksheet& sheet : sheets_)
            if (sheet.cells) hasDropped_ |= sheet.cells->DropAllResults();
    }

    const std::vector<NamedWorksheet>& sheets_;
    std::unordered_map<std::string, int> sheetNumbers_;
    std::vector<Dependent> dependents_;
    std::vector<RangeIndex> references_;                 // to the cells of each worksheet
    std::unordered_map<std::string, TableCells> tables_; // by their names
    // Numbers of the dependents that use a name. A defined name is a key even when nothing uses
    // it, so AddReference can tell it from an unknown one.
    std::unordered_map<std::string, std::vector<int>> usersOfNames_;
    std::unordered_map<std::string, std::vector<FormulaReference>> namedCells_;
    std::vector<int> unclear_; // what they refer to can't be told
    std::vector<int> marked_;  // still to be followed
    std::int64_t steps_ = 0;
    bool hasDropped_ = false;
};
} // namespace

bool DropStaleResults(const std::vector<NamedWorksheet>& sheets, pugi::xml_node definedNames,
                      const std::vector<WrittenCell>& written)
{
    return Dependencies(sheets, definedNames).DropResults(written);
}
