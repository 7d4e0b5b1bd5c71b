/*
 * Finds the unit behind a number from the characters around one place, and what to write instead.
 * Find goes back to the last number with FindStart, then gives Read ever shorter pieces of what
 * follows until one is understood. Read asks for the unit alone first, then for the number with
 * its unit, then for a quotient of units. The result may include the number, so its position isn't
 * always that of the unit.
 */
#include "QarZebForeignUnit.h"

#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarNameForms.h"
#include "QarZebFindMeant.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebMajordome.h"

#include <algorithm>

namespace
{
using Text = QarUnicodeString;
using View = std::u16string_view;
// What may stand between the words of a unit when searching backwards. An opening bracket is among
// them, but a closing one isn't, so the search can leave a bracket but not enter one from behind.
constexpr View signs = u" */^·(";

bool IsOfWord(char16_t c)
{
    return QarIsOfWord(c) || c == u'°' || c == u'\'' || QarZebReadSuperscript({&c, 1}).GetLengthInChar();
}
// Keeps the 3 of m^3 or m**3 from being taken for the number before a unit.
bool IsPower(View before) { return before.ends_with(u'^') || before.ends_with(u"**"); }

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
    // The e belongs to the number only with digits behind it, as in 2e3mm. Otherwise it begins the
    // unit.
    if (const std::size_t end = SkipDigits(text, i + 1); isE && end > i + 1) i = end;
    return text.find_first_not_of(u' ', i);
}

// Where the unit begins: behind the last number before `place`, if nothing but a unit lies between.
std::size_t FindStart(View text, std::size_t place)
{
    // Each round takes a word, then the signs before it. From the 3 of 7850kg/m^3 it goes over ^,
    // m and / to the word 7850kg, which begins with a digit, and returns the place of kg. A word
    // without a sign before it ends the search.
    for (std::size_t begin = place;;) {
        while (begin > 0 && IsOfWord(text[begin - 1])) --begin;
        if (QarIsDigit(text[begin]) && !IsPower(text.substr(0, begin))) return SkipNumber(text, begin);
        const std::size_t word = begin;
        while (begin > 0 && signs.find(text[begin - 1]) != View::npos) --begin;
        if (begin == word) return View::npos;
    }
}

// Where the number begins that ends there, with or without exponent.
std::size_t BeginOfNumber(View text, std::size_t end)
{
    // Moves the end behind the last character that isn't one of these. If there is none, npos + 1
    // makes it 0.
    const auto skipBack = [&](View signs) { end = text.substr(0, end).find_last_not_of(signs) + 1; };
    skipBack(u" ");
    skipBack(u"0123456789.");
    const std::size_t mantissa = text.substr(0, end).find_last_not_of(u"+-");
    // For 1e-5, the digits lead back to the 5 and the sign to the e. Only a digit right before
    // that e makes it an exponent; then the digits before it are skipped as well.
    const bool isExponent = end > 1 && mantissa != View::npos && mantissa > 0 &&
                            View(u"eE").find(text[mantissa]) != View::npos && QarIsDigit(text[mantissa - 1]);
    if (!isExponent) return end;
    end = mantissa;
    skipBack(u"0123456789.");
    return end;
}

std::optional<QarZebForeignUnit> Read(QarZebMajordome& names, std::size_t start, std::size_t end)
{
    const View text = names.Text().Units(), unit = text.substr(start, end - start);
    // A unit that is known by itself leaves the number untouched.
    if (const Text own = QarZebFindTypedUnit(Text(unit)); own.GetLengthInChar())
        return QarZebForeignUnit{Text(unit), own, static_cast<int>(start)};
    // Two numbers may stand before the unit, with only blanks between them: for 12e-6 1/K, whole
    // is the place of 12e-6 and number that of the 1. Without the other one, whole may end at a
    // character that isn't a digit, and then begin is number.
    const std::size_t number = BeginOfNumber(text, start), whole = BeginOfNumber(text, number), // 1 3/8in
        begin = QarIsDigit(text[whole]) ? whole : number, before = text.substr(0, begin).find_last_not_of(u' ');
    const Text written(text.substr(begin, end - begin));
    if (const Text value = QarZebFindMeantValue(written); value.GetLengthInChar())
        return QarZebForeignUnit{written, value, static_cast<int>(begin)};
    const auto isName = [&](const Text& name) { return !!names.FindHolder(name); };
    const Text quotient = QarZebFindMeantQuotient(Text(unit), isName);
    if (!quotient.GetLengthInChar()) return {};
    if (unit.starts_with(u'/')) {
        // In 12e-6 1/K, the 1 only carries the slash, so it is replaced together with the unit. In
        // 5/K the 5 is the value itself and stays.
        const bool isInverse = whole < number && text.substr(number, start - number) == u"1"; // 12e-6 1/K
        const std::size_t first = isInverse ? number : start;
        return QarZebForeignUnit{Text(text.substr(first, end - first)), quotient, static_cast<int>(first)};
    }
    const Text value = Text(text.substr(begin, start - begin)) + quotient;
    // Behind a slash, number and unit form one divisor. Without the brackets, a quotient in the
    // unit would change what is divided.
    const bool isDivisor = before != View::npos && text[before] == u'/';
    return QarZebForeignUnit{written, isDivisor ? "(" + value + ")" : value, static_cast<int>(begin)};
}
} // namespace

std::optional<QarZebForeignUnit> QarZebForeignUnit::Find(QarZebMajordome& names, int place)
{
    const View text = names.Text().Units();
    const std::size_t start = place < static_cast<int>(text.size()) ? FindStart(text, place) : View::npos;
    // Behind the number, a unit begins with a word or, as in 5/K, with a slash. Anything else ends
    // the search.
    if (start == View::npos || !(IsOfWord(text[start]) || text[start] == u'/')) return {};
    const auto isOfUnit = [](char16_t c) { return IsOfWord(c) || View(u" */^·()-").find(c) != View::npos; };
    const View rest = text.substr(start, QarZebLongestUnit);
    std::size_t length = std::ranges::find_if_not(rest, isOfUnit) - rest.begin();
    // The longest piece comes first, so kg/m^3 is found before kg. A piece has to reach beyond the
    // place, or its character wouldn't belong to the unit.
    for (; length > 0 && start + length > static_cast<std::size_t>(place); --length) {
        const View unit = rest.substr(0, length), behind = text.substr(start + length);
        const bool endsWord = IsOfWord(unit.back()) && (behind.empty() || !IsOfWord(behind[0]));
        const bool isFunction = endsWord && QarTrimmed(behind).starts_with(u'('); // 9.81m/s**2*min(a, b)
        // A piece may end only behind a whole word or a closing bracket. As min is followed by a
        // bracket, no piece ends with it, and the search goes on down to m/s**2.
        const bool isWhole = (endsWord && !isFunction) || unit.back() == u')';
        if (const auto found = isWhole ? Read(names, start, start + length) : std::nullopt) return found;
    }
    return {};
}
