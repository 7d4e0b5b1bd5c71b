#pragma once

#include "CellPlace.h"
#include "RangeIndex.h"
#include "WorkbookPackage.h"

#include <map>
#include <set>
#include <string>
#include <vector>

// The cells of one worksheet, found by their places.
class Worksheet
{
  public:
    struct Cell {
        int column = 0;
        pugi::xml_node node;
    };
    struct Row {
        pugi::xml_node node;
        std::vector<Cell> cells;        // by column
        pugi::xml_attribute style = {}; // of cells without an own one
    };

    // Of a part with a list of rows.
    explicit Worksheet(WorkbookPackage::Part& part);

    const std::map<int, Row>& Rows() const { return rows_; }
    // Null when there is none.
    pugi::xml_node Find(CellPlace place) const;
    // Whether there are any in that part of a row.
    bool HasCells(const CellRange& places) const;
    // Adds it when there is none.
    pugi::xml_node Make(CellPlace place);
    // The number of its look. A cell without an own one has that of its row, else of its column; -1 for none.
    int Style(CellPlace place) const;
    // Where cells have none of their own, those of all rows count.
    std::set<int> StylesOfColumn(int column);
    // Whether its value is the result of a formula.
    bool HasFormula(CellPlace place);
    // Whether the cell is in a range of which all cells get their values from one formula.
    bool IsPartOfArray(CellPlace place);
    // The last row with a value or formula; 0 for none.
    int LastRow() const;
    // Whether all its formulas give 0.
    bool HasOnlyZeros() const;
    // Whether its cells are neither filled nor merged.
    bool IsFree(const CellRange& row) const;
    bool IsProtected() const { return isProtected_; }
    // Whether the cell can't be changed if its style locks it. Protected sheets may have ranges that are open to all.
    bool IsProtected(CellPlace place) const;
    bool HasMerged() const { return !merged_.empty(); }
    // The cell whose value stands for this one's; the cell itself unless they are merged.
    CellPlace ShownCell(CellPlace place);
    // Whether that is the stored result of its formula. Some libraries store none.
    static bool GivesEmptyText(pugi::xml_node cell);
    // Also as "0.0".
    static bool IsZero(std::string_view result)
    {
        return result.starts_with('0') && result.find_first_not_of("0.") == result.npos;
    }
    // The cells that the formula of an array gives their values; 0 for other formulas.
    static CellRange ArrayRange(pugi::xml_node formula);

    // Takes away value and formula. True when there was a formula.
    bool Clear(CellPlace place, pugi::xml_node cell);
    // Takes away a formula's result only. True when there was one.
    bool DropResult(pugi::xml_node cell);
    bool DropAllResults();
    void SetChanged()
    {
        part_.isChanged = true;
        ownStyles_.clear();
    }

  private:
    // A shared formula stands in its first cell; the others only have its number.
    struct SharedFormula {
        std::string number;
        std::vector<CellPlace> others; // the last one comes first
    };

    void ReadRow(int number, pugi::xml_node node);
    void ReadProtection(pugi::xml_node sheet);
    Row& MakeRow(int number);
    static pugi::xml_node FindIn(const Row& row, int column);
    int StyleIn(const Row& row, int column) const;
    // The style of cells that have none of their own.
    int StyleAround(const Row& row, int column) const;
    void FindOwnStyles();
    void Extend(CellPlace place);
    void FindSharedFormulas();
    void PassOn(CellPlace place, pugi::xml_node formula);

    WorkbookPackage::Part& part_;
    pugi::xml_node data_;
    std::map<int, Row> rows_;
    struct ColumnStyle {
        int first, last, style;
    };
    std::vector<ColumnStyle> columnStyles_;
    struct OwnStyles {
        std::set<int> styles;
        std::size_t cells = 0;
    };
    std::map<int, OwnStyles> ownStyles_; // of cells by columns, and those of rows at 0; empty until they are needed
    RangeIndex arrays_, placesOfMerged_; // the latter with the places of ranges in `merged_`
    std::vector<CellRange> merged_, openToAll_;
    bool isProtected_ = false;
    bool areSharedFormulasKnown_ = false;
    std::map<CellPlace, SharedFormula> sharedFormulas_; // by the first cell
};
