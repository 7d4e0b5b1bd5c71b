/*
 * Converts between the texts of cells and ranges and their numbers. Reading gives 0 for a bad
 * part, and a place with one bad part becomes 0, 0 as a whole, so callers need to test only once.
 */
#include "CellPlace.h"

#include "QarAscii.h"

#include <algorithm>
#include <charconv>

int ReadRow(std::string_view digits)
{
    int row = 0;
    const char* end = digits.data() + digits.size();
    const auto read = std::from_chars(digits.data(), end, row);
    // The whole text must be digits: "12x" stops early, and a number too large for an int sets an
    // error.
    return read.ec == std::errc() && read.ptr == end && row >= 1 && row <= mostRows ? row : 0;
}

int ReadColumn(std::string_view letters)
{
    if (letters.size() > 3 || !std::ranges::all_of(letters, QarIsLetter)) return 0;
    int column = 0;
    // The low five bits are 1 to 26 for either case, so "ab" is 1 * 26 + 2 = 28. Three letters
    // can't overflow.
    for (const char letter : letters) column = column * 26 + (letter & 0x1F);
    return column <= mostColumns ? column : 0;
}

std::string ColumnText(int column)
{
    std::string letters;
    // There is no digit for zero, hence the - 1: 28 gives 'B' from 27 % 26, then 'A' from 27 / 26
    // = 1.
    for (; column > 0; column = (column - 1) / 26) letters.insert(letters.begin(), char('A' + (column - 1) % 26));
    return letters;
}

CellPlace CellPlace::Read(std::string_view text)
{
    const std::size_t letters = std::ranges::find_if_not(text, QarIsLetter) - text.begin();
    const CellPlace place{ReadRow(text.substr(letters)), ReadColumn(text.substr(0, letters))};
    return place.IsInside() ? place : CellPlace();
}

std::string CellPlace::Text() const { return ColumnText(column) + std::to_string(row); }

CellRange CellRange::Read(std::string_view text)
{
    const std::size_t colon = text.find(':');
    const CellPlace first = CellPlace::Read(text.substr(0, colon));
    return {first, colon == text.npos ? first : CellPlace::Read(text.substr(colon + 1))};
}

std::string CellRange::Text() const { return first == last ? first.Text() : first.Text() + ":" + last.Text(); }

void CellRange::Include(CellPlace place)
{
    // The range must already hold a real cell, as a corner of 0, 0 would stay the minimum.
    first = {std::min(first.row, place.row), std::min(first.column, place.column)};
    last = {std::max(last.row, place.row), std::max(last.column, place.column)};
}
