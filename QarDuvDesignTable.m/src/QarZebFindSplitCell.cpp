#include "QarZebFindSplitCell.h"

#include <algorithm>

namespace
{
constexpr char tab = '\t', lineEnd = '\n', quote = '"';

std::ptrdiff_t CountTabs(std::string_view text) { return std::ranges::count(text, tab); }

bool EndsCell(std::string_view rest)
{
    return rest.empty() || rest[0] == tab || rest[0] == lineEnd || rest == "\r" || rest.starts_with("\r\n");
}

// Where a cell ends that is in quotes as spreadsheet programs write it, with those in it doubled. npos for any other.
// Nobody types tabs into cells: a quote before one is an inch or ditto mark.
std::size_t EndOfQuoted(std::string_view text, std::size_t begin)
{
    std::size_t last = text.find(quote, begin + 1);
    while (last != text.npos && text.substr(last, 2) == "\"\"") last = text.find(quote, last + 2);
    const bool isCell = last != text.npos && EndsCell(text.substr(last + 1));
    return isCell && text.substr(begin, last - begin).find(tab) == text.npos ? last + 1 : text.npos;
}

// Whether the lines are rows of their own, one with a quote before its last cell and one with an inch mark behind its
// first. Both then have as many cells as the first line. Spreadsheet programs give all rows as many, so that a split
// one has a shorter line.
bool AreWholeRows(std::string_view text, std::size_t begin, std::size_t end)
{
    const std::size_t before = text.substr(0, begin).rfind(lineEnd);
    if (before == text.npos) return false; // which is the first line itself
    const std::ptrdiff_t tabs = CountTabs(text.substr(0, text.find(lineEnd)));
    const std::string_view rest = text.substr(end);
    return tabs && CountTabs(text.substr(before, begin - before)) == tabs &&
           CountTabs(rest.substr(0, rest.find(lineEnd))) == tabs;
}

bool IsSplit(std::string_view text, std::size_t begin)
{
    const bool beginsCell = !begin || text[begin - 1] == tab || text[begin - 1] == lineEnd;
    const std::size_t end = beginsCell ? EndOfQuoted(text, begin) : text.npos;
    if (end == text.npos) return false;
    return text.substr(begin, end - begin).find(lineEnd) != text.npos && !AreWholeRows(text, begin, end);
}
} // namespace

int QarZebFindSplitCell(std::string_view text)
{
    std::size_t begin = text.find(quote);
    while (begin != text.npos && !IsSplit(text, begin)) begin = text.find(quote, begin + 1);
    return begin == text.npos ? 0 : static_cast<int>(std::ranges::count(text.substr(0, begin), lineEnd)) + 1;
}
