#pragma once

#include "QarListVal.h"
#include "QarUnicodeString.h"

#include <cstddef>
#include <vector>

// The cells of a sheet that aren't empty, found by their places in the source. Others take neither room nor time.
class QarZebFilledCells
{
  public:
    struct Cell {
        int line, place; // in that line
        QarUnicodeString text;

        bool operator==(const Cell&) const = default;
    };

    QarZebFilledCells() = default;
    // Of a list of all cells with that many in each line, as documents store them.
    QarZebFilledCells(const QarListValQarUnicodeString& cells, int width);
    // Such a list. It ends with the last cell that isn't empty.
    QarListValQarUnicodeString List(int width) const;

    // Cells come line after line, from the first to the last.
    void Append(int line, int place, const QarUnicodeString& text);
    QarUnicodeString At(int line, int place) const;
    auto begin() const { return cells_.begin(); }
    auto end() const { return cells_.end(); }
    bool IsEmpty() const { return cells_.empty(); }

    bool operator==(const QarZebFilledCells&) const = default;

  private:
    std::vector<Cell> cells_;
    std::vector<std::size_t> starts_; // of the lines, in `cells_`
};
