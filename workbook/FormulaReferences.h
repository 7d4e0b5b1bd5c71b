#pragma once

#include "CellPlace.h"

#include <string>
#include <string_view>
#include <vector>

// One side of a reference, such as "$B5", "B" or "5": without row it stands for a whole column, and the reverse.
struct ReferenceCorner {
    int row = 0, column = 0;
    bool isRowFixed = false, isColumnFixed = false;

    // Where it points when its formula stands in another cell, so many rows and columns further on.
    ReferenceCorner Moved(int rows, int columns) const;
    std::string Text() const;
};

// What a formula needs to know its value.
struct FormulaReference {
    enum class Kind {
        Cells,
        Table,    // cells of a table inside a worksheet
        OwnRow,   // those beside the formula
        Name,     // defined in the workbook
        Function, // may be defined in the workbook, too
        Anything, // can't be told
    };
    Kind kind = Kind::Anything;
    std::string name; // of the name, function or table, or of the cells' worksheet: empty for the formula's own
    ReferenceCorner first, last;
    std::size_t begin = 0, end = 0; // where the cells stand in the formula
    // Those in the same list whose size the cells take, as in SUMIF(A1:A9, 5, C1), which sums C1:C9.
    struct Sizes {
        std::size_t begin = 0, end = 0;
        bool areLengths = false; // of a row or column, whichever the cells are
    } sizes = {};

    CellRange Range() const;
    FormulaReference Moved(int rows, int columns) const;
};

// Of ASCII letters only. Names of worksheets and cells ignore case.
std::string UpperCase(std::string_view text);

std::vector<FormulaReference> ReadReferences(std::string_view formula);

// The formula as it reads so many rows and columns further on.
std::string MovedFormula(std::string_view formula, int rows, int columns);
