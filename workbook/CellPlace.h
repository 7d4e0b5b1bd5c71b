#pragma once

#include <compare>
#include <string>
#include <string_view>

inline constexpr int mostRows = 1048576, mostColumns = 16384;

// A cell of a worksheet; both count from 1.
struct CellPlace {
    int row = 0, column = 0;

    // Of a text such as "AB12"; 0, 0 when it is none.
    static CellPlace Read(std::string_view text);
    std::string Text() const;
    bool IsInside() const { return row >= 1 && row <= mostRows && column >= 1 && column <= mostColumns; }

    friend auto operator<=>(const CellPlace&, const CellPlace&) = default; // by rows
};

struct CellRange {
    CellPlace first, last;

    // Of a text such as "A1:C5" or "A1".
    static CellRange Read(std::string_view text);
    std::string Text() const;
    bool Contains(CellPlace place) const
    {
        return place.row >= first.row && place.row <= last.row && place.column >= first.column &&
               place.column <= last.column;
    }
    bool Overlaps(const CellRange& other) const
    {
        return other.first.row <= last.row && other.last.row >= first.row && other.first.column <= last.column &&
               other.last.column >= first.column;
    }
    // Grows it when needed.
    void Include(CellPlace place);

    friend bool operator==(const CellRange&, const CellRange&) = default;
};

// 0 when the text isn't a row, or a column such as "AB".
int ReadRow(std::string_view digits);
int ReadColumn(std::string_view letters);
std::string ColumnText(int column);
