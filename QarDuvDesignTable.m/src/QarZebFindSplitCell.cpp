#include "QarZebFindSplitCell.h"

#include <algorithm>

namespace
{
constexpr char tab = '\t', lineEnd = '\n', quote = '"';

bool EndsCell(std::string_view rest)
{
    return rest.empty() || rest[0] == tab || rest[0] == lineEnd || rest == "\r" || rest.starts_with("\r\n");
}

// Where a cell ends that is in quotes as spreadsheet programs write it, with those in it doubled. npos for any other.
// Nobody types tabs into cells: a quote before one is an inch or ditto mark.
std::size_t EndOfQuoted(std::string_view text, std::size_t begin)
{
    if (!text.substr(begin).starts_with(quote)) return text.npos;
    std::size_t last = text.find(quote, begin + 1);
    while (last != text.npos && text.substr(last, 2) == "\"\"") last = text.find(quote, last + 2);
    const bool isCell = last != text.npos && EndsCell(text.substr(last + 1));
    return isCell && text.substr(begin, last - begin).find(tab) == text.npos ? last + 1 : text.npos;
}

struct Row {
    int cells = 0;
    std::size_t split, end; // where the first cell with a line break begins, npos for none; the end of the last line
};

// With all lines of its cells.
Row ReadRow(std::string_view text, std::size_t begin)
{
    Row row{0, text.npos, begin};
    for (std::size_t cell = begin;; cell = row.end + 1) {
        const std::size_t quoted = EndOfQuoted(text, cell);
        if (quoted != text.npos && text.substr(cell, quoted - cell).find(lineEnd) != text.npos)
            row.split = std::min(row.split, cell);
        row.end = std::min(text.find_first_of("\t\n", quoted == text.npos ? cell : quoted), text.size());
        ++row.cells;
        if (row.end == text.size() || text[row.end] == lineEnd) return row;
    }
}
} // namespace

// Spreadsheet programs give all rows as many cells. In a typed file, a quote may begin the last cell of a line and end
// the first one of the next, as inch and ditto marks do. Both lines together are longer than other rows.
int QarZebFindSplitCell(std::string_view text)
{
    if (text.find(quote) == text.npos) return 0;
    const int width = ReadRow(text, 0).cells;
    std::size_t split = text.npos;
    for (std::size_t begin = 0; begin < text.size();) {
        const Row row = ReadRow(text, begin);
        const bool isBlank = row.cells == 1 && (row.end == begin || text[begin] == '\r');
        if (row.cells != width && !isBlank) return 0;
        split = std::min(split, row.split);
        begin = row.end + 1;
    }
    return split == text.npos ? 0 : static_cast<int>(std::ranges::count(text.substr(0, split), lineEnd)) + 1;
}
