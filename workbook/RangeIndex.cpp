/*
 * Files each range under the at most four tiles that cover it, so that a cell finds it with one
 * lookup for each size in use.
 */
#include "RangeIndex.h"

namespace
{
int Smallest(int first, int last)
{
    // Rows 3 to 9 give 3: shifted by 2 they still span tiles 0 to 2.
    int size = 0;
    while ((last >> size) - (first >> size) > 1) ++size;
    return size;
}
} // namespace

void RangeIndex::Add(const CellRange& range, int id)
{
    const auto& [first, last] = range;
    const Size size{Smallest(first.row, last.row), Smallest(first.column, last.column)};
    if (std::ranges::find(sizes_, size) == sizes_.end()) sizes_.push_back(size);
    for (int row = first.row >> size.height; row <= last.row >> size.height; ++row)
        for (int column = first.column >> size.width; column <= last.column >> size.width; ++column)
            tiles_[Key(size, row, column)].push_back({range, id});
}
