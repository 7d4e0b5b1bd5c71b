/*
 * Replaces a range of cells in a function call by the parameters that bear the cells' names. Both
 * ends are split into column and row, the rows between them are counted through, and each name is
 * looked up before the new text is put together.
 */
#include "QarZebCellRange.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarZebMajordome.h"

#include <algorithm>

using Text = QarUnicodeString;

namespace
{
// Row 0 marks a name that isn't a cell. D12 gives column D and row 12, while 12 and D1x give row
// 0.
struct Cell {
    explicit Cell(const Text& name)
    {
        const std::u16string_view text = name.Units();
        const std::size_t digits = std::ranges::find_if(text, QarIsDigit) - text.begin();
        column = Text(text.substr(0, digits));
        if (digits == 0 || !std::ranges::all_of(text.substr(digits), QarIsDigit) ||
            !Text(text.substr(digits)).ConvertToNum("%d", row))
            row = 0;
    }

    Text column;
    int row = 0;
};

// Of several values, unlike those that look something up in a list.
bool TakesValues(const QarZebWords& words, std::size_t function)
{
    return words.IsAnyOf(function, {u"sum", u"average", u"mean", u"max", u"min", u"product"});
}
} // namespace

QarZebWayOut QarZebInsteadOfCells(QarZebMajordome& names, const QarZebWords& words, std::size_t colon)
{
    constexpr int mostCells = 30; // that somebody would type
    const std::size_t begin = colon - 1, end = colon + 2, function = words.BracketAround(colon) - 1;
    const Cell first(words.Text(begin, colon)), last(words.Text(colon + 1, end));
    // Only upwards within one column: D1:D3 is a range, D3:D1 and D1:E3 aren't.
    const bool isRange = first.row && first.column == last.column && first.row < last.row;
    // The difference is one less than the number of cells, so D1:D30 still passes and D1:D31
    // doesn't.
    if (words[function].kind != FUNCTION_NAME || !isRange || last.row - first.row >= mostCells) return {};
    Text cells;
    for (int row = first.row; row <= last.row; ++row) {
        const Text name = first.column + QarNumberText(row);
        if (!names.FindHolder(name)) return {};
        cells += (row > first.row ? ", " : "") + name;
    }
    // SUM(D1:D3) gets D1, D2, D3 as separate arguments; a function that isn't in TakesValues gets
    // List(D1, D2, D3) as one.
    return words.Instead(begin, end, TakesValues(words, function) ? cells : "List(" + cells + ")");
}
