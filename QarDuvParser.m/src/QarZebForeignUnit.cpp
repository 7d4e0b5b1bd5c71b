#include "QarZebForeignUnit.h"

#include "QarZebFindMeant.h"

#include <algorithm>
#include <unicode/uchar.h>

namespace
{
using View = std::u16string_view;
constexpr std::size_t missing = View::npos, longest = 24;

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
bool IsOfWord(char16_t c) { return u_isalnum(c) || c == u'_' || c == u'°' || c == u'\'' || c == u'²' || c == u'³'; }
bool IsOfProduct(char16_t c) { return View(u" */^.·").find(c) != missing; }

std::size_t EndOfWord(View text, std::size_t i)
{
    while (i < text.size() && IsOfWord(text[i])) ++i;
    return i;
}

std::size_t SkipBlanks(View text, std::size_t i)
{
    while (i < text.size() && text[i] == u' ') ++i;
    return i;
}

bool IsPower(View before)
{
    while (before.ends_with(u' ')) before.remove_suffix(1);
    return before.ends_with(u'^') || before.ends_with(u"**");
}

std::size_t EndOfNumber(View text, std::size_t i)
{
    while (i < text.size() && (IsDigit(text[i]) || text[i] == u'.')) ++i;
    return i;
}

// Behind the last number before the place, if nothing but a unit lies between.
std::size_t FindStart(View text, std::size_t place)
{
    std::size_t i = place > longest ? place - longest : 0, start = missing;
    if (i > 0) i = EndOfWord(text, i); // of which the beginning isn't read
    while (i <= place && i < text.size()) {
        if (IsDigit(text[i]) && !IsPower(text.substr(0, i)))
            start = i = SkipBlanks(text, EndOfNumber(text, i));
        else if (IsOfWord(text[i]))
            i = EndOfWord(text, i);
        else if (!IsOfProduct(text[i++]))
            start = missing;
    }
    return start <= place ? start : missing;
}
} // namespace

std::optional<QarZebForeignUnit> QarZebForeignUnit::Find(View text, int place)
{
    const std::size_t start = FindStart(text, place);
    if (start == missing) return {};
    // The shortest one: what follows may be a parameter.
    for (std::size_t end = start; end < text.size() && end < start + longest;) {
        if (!IsOfWord(text[end]) && !IsOfProduct(text[end])) break;
        end = IsOfWord(text[end]) ? EndOfWord(text, end) : end + 1;
        const View next = text.substr(SkipBlanks(text, end));
        const bool isWhole = IsOfWord(text[end - 1]) && !next.starts_with(u'^') && !next.starts_with(u"**");
        if (!isWhole || end <= static_cast<std::size_t>(place)) continue;
        if (next.starts_with(u'=') && !next.starts_with(u"==")) break; // it gets a value
        const QarUnicodeString written(text.substr(start, end - start)), own = QarZebFindMeantUnit(written);
        if (own.GetLengthInChar()) return QarZebForeignUnit{written, own, static_cast<int>(start)};
    }
    return {};
}
