#include "QarZebForeignUnit.h"

#include "QarAscii.h"
#include "QarZebFindMeant.h"

#include <algorithm>
#include <unicode/uchar.h>

namespace
{
using View = std::u16string_view;
constexpr View signs = u" */^·"; // in a unit

bool IsOfWord(char16_t c) { return u_isalnum(c) || View(u"_°'²³").find(c) != View::npos; }
bool IsPower(View before) { return before.ends_with(u'^') || before.ends_with(u"**"); }

std::size_t EndOfWord(View text, std::size_t i)
{
    while (i < text.size() && IsOfWord(text[i])) ++i;
    return i;
}

std::size_t SkipDigits(View text, std::size_t i)
{
    while (i < text.size() && QarIsDigit(text[i])) ++i;
    return i;
}

// To the unit of the number. What stands before the sign of its exponent was left behind.
std::size_t SkipNumber(View text, std::size_t i)
{
    i = SkipDigits(text, i);
    const bool isE = i < text.size() && (text[i] == u'e' || text[i] == u'E');
    if (const std::size_t end = SkipDigits(text, i + 1); isE && end > i + 1) i = end;
    return text.find_first_not_of(u' ', i);
}

// Behind the last number before the place, if nothing but a unit lies between.
std::size_t FindStart(View text, std::size_t place)
{
    for (std::size_t begin = place;;) {
        while (begin > 0 && IsOfWord(text[begin - 1])) --begin;
        if (QarIsDigit(text[begin]) && !IsPower(text.substr(0, begin))) return SkipNumber(text, begin);
        const std::size_t word = begin;
        while (begin > 0 && signs.find(text[begin - 1]) != View::npos) --begin;
        if (begin == word) return View::npos;
    }
}
} // namespace

std::optional<QarZebForeignUnit> QarZebForeignUnit::Find(View text, int place)
{
    const std::size_t start = place < static_cast<int>(text.size()) ? FindStart(text, place) : View::npos;
    if (start == View::npos) return {};
    std::size_t end = EndOfWord(text, text.find_first_not_of(signs, place));
    const View next = text.substr(std::min(end, text.size()));
    if (next.starts_with(u'^') || next.starts_with(u"**")) end = EndOfWord(text, text.find_first_not_of(signs, end));
    if (end <= start) return {};
    const QarUnicodeString written(text.substr(start, end - start)), own = QarZebFindMeantUnit(written);
    if (!own.GetLengthInChar()) return {};
    return QarZebForeignUnit{written, own, static_cast<int>(start)};
}
