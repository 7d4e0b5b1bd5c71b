/*
 * Stores just the cells of a table that have text, sorted by line and place, with the index of
 * each line's first cell in starts_, so that At needs to search one line only.
 */
#include "QarZebFilledCells.h"

#include <algorithm>
#include <cstdint>

QarZebFilledCells::QarZebFilledCells(const QarListValQarUnicodeString& cells, int width)
{
    for (int i = 0; width > 0 && i < cells.Size(); ++i) Append(i / width + 1, i % width + 1, cells[i + 1]);
}

QarListValQarUnicodeString QarZebFilledCells::List(int width) const
{
    QarListValQarUnicodeString list;
    for (const Cell& cell : cells_) {
        while (list.Size() < std::int64_t(cell.line - 1) * width + cell.place - 1) list.Append({});
        list.Append(cell.text);
    }
    return list;
}

void QarZebFilledCells::Append(int line, int place, const QarUnicodeString& text)
{
    if (!text.GetLengthInChar()) return;
    starts_.resize(line, cells_.size());
    cells_.push_back({line, place, text});
}

QarUnicodeString QarZebFilledCells::At(int line, int place) const
{
    if (line < 1 || line > std::ssize(starts_)) return {};
    const auto first = cells_.begin() + starts_[line - 1],
               end = line < std::ssize(starts_) ? cells_.begin() + starts_[line] : cells_.end();
    // Most lines have no gaps.
    if (place >= 1 && place <= end - first && first[place - 1].place == place) return first[place - 1].text;
    const auto found = std::ranges::lower_bound(first, end, place, {}, &Cell::place);
    return found != end && found->place == place ? found->text : QarUnicodeString();
}
