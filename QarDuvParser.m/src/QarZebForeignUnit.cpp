#include "QarZebForeignUnit.h"

#include "QarAscii.h"
#include "QarZebFindMeant.h"

#include <algorithm>
#include <unicode/uchar.h>

namespace
{
using View = std::u16string_view;
constexpr View signs = u" */^·("; // in a unit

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

// From a digit of a number to its unit. The search backwards stops at signs, so for "1e-5mm" it begins at the 5.
std::size_t SkipNumber(View text, std::size_t i)
{
    i = SkipDigits(text, i);
    const bool isE = i < text.size() && (text[i] == u'e' || text[i] == u'E');
    if (const std::size_t end = SkipDigits(text, i + 1); isE && end > i + 1) i = end;
    return text.find_first_not_of(u' ', i);
}

// Where the unit begins: behind the last number before `place`, if nothing but a unit lies between.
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

// Includes the bracket that closes one in the unit.
std::size_t EndOfUnit(View text, std::size_t start, std::size_t end)
{
    const bool isOpen = text.substr(start, end - start).find(u'(') != View::npos;
    const std::size_t close = isOpen ? text.find(u')', end) : View::npos;
    return close == View::npos ? end : close + 1;
}

// Where the number begins that ends there, with or without exponent.
std::size_t BeginOfNumber(View text, std::size_t end)
{
    const auto skipBack = [&](View signs) { end = text.find_last_not_of(signs, end - 1) + 1; };
    skipBack(u" ");
    skipBack(u"0123456789.");
    const std::size_t mantissa = text.find_last_not_of(u"+-", end - 1);
    const bool isExponent = end > 1 && mantissa != View::npos && mantissa > 0 &&
                            View(u"eE").find(text[mantissa]) != View::npos && QarIsDigit(text[mantissa - 1]);
    if (!isExponent) return end;
    end = mantissa;
    skipBack(u"0123456789.");
    return end;
}

// For a unit without symbol of its own, such as W/m2K: the way out computes it, so it replaces the number, too.
std::optional<QarZebForeignUnit> FindQuotient(View text, std::size_t start, std::size_t end)
{
    const QarUnicodeString unit(text.substr(start, end - start)), quotient = QarZebFindMeantQuotient(unit);
    // In "5N/A", a parameter may stand behind the unit.
    const bool isSure = unit.SearchSubString("_") >= 0 || quotient.SearchSubString("(") >= 0;
    if (!quotient.GetLengthInChar() || !isSure) return {};
    const std::size_t begin = BeginOfNumber(text, start), before = text.substr(0, begin).find_last_not_of(u' ');
    const QarUnicodeString value = QarUnicodeString(text.substr(begin, start - begin)) + quotient;
    const bool isDivisor = before != View::npos && text[before] == u'/';
    return QarZebForeignUnit{QarUnicodeString(text.substr(begin, end - begin)), isDivisor ? "(" + value + ")" : value,
                             static_cast<int>(begin)};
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
    end = EndOfUnit(text, start, end);
    const QarUnicodeString written(text.substr(start, end - start)), own = QarZebFindMeantUnit(written);
    if (!own.GetLengthInChar()) return FindQuotient(text, start, end);
    return QarZebForeignUnit{written, own, static_cast<int>(start)};
}
