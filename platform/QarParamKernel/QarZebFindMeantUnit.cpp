/*
 * Finds the unit, the quotient or the changed number that a foreign notation stands for.
 * FindSymbol tries the table of names, then the notation of products and powers, then the
 * spelling; the functions for units and magnitudes start from it. FindQuotient takes what has no
 * symbol, splits both sides into known units and writes them as a product that can be computed.
 * QarZebFindMeantValue is for the cases in which the number has to change with the unit. An empty
 * text means that there is nothing to put in place of the written one, also when that is a unit
 * already.
 */
#include "QarZebFindMeantUnit.h"

#include "QarAscii.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebFindMeant.h"
#include "QarZebMKSUnit.h"
#include "QarZebMeasure.h"
#include "QarZebNumbersDisplay.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace
{
using Text = QarUnicodeString;
using View = std::u16string_view;

QarIZebUnit_var FindUnit(const Text& symbol) { return QarTypeRegistry::Get().FindUnit(symbol); }

// Compared letter by letter, so "Grad" is found here and "grad" isn't. The micro sign and the
// Greek mu look alike but are two characters, hence the two entries each for micrometres and
// microseconds.
constexpr struct {
    View foreign;
    const char* own;
} names[] = {
    {u"°", "deg"},     {u"degree", "deg"}, {u"degrees", "deg"}, {u"°C", "degC"},  {u"°F", "degF"},    {u"µm", "micron"},
    {u"μm", "micron"}, {u"um", "micron"},  {u"µs", "us"},       {u"μs", "us"},    {u"Ω", "Ohm"},      {u"kΩ", "kOhm"},
    {u"MΩ", "MOhm"},   {u"inch", "in"},    {u"\"", "in"},       {u"'", "ft"},     {u"sec", "s"},      {u"Grad", "deg"},
    {u"U/min", "rpm"}, {u"r/min", "rpm"},  {u"rev/min", "rpm"}, {u"rev", "turn"}, {u"turns", "turn"}, {u"Umdr", "turn"},
    {u"cc", "cm3"},    {u"ccm", "cm3"},
};

Text OwnName(View foreign)
{
    const auto* found = std::ranges::find(names, foreign, [](const auto& name) { return name.foreign; });
    return found == std::end(names) ? "" : found->own;
}

// Notation

// A unit as it is written here has up to two words, joined by "_": W and m2K
struct Sides {
    std::u16string above, below;

    Text Symbol() const { return Text(below.empty() ? above : above + u"_" + below); }
};

// Adds a factor to a word. The sign of a product is only left out behind N, kg, lbf and W: "m*m" isn't "mm".
void Join(std::u16string& side, View factor, View power)
{
    if (!side.empty() && View(u"NgfW").find(side.back()) == View::npos) side += u'*';
    side += factor;
    // A power of 1 isn't written: "N*m^1" gives Nm, as "N*m" does.
    if (power != u"1") side += power;
}

// "m^-2" for "m⁻²" and "m**-2"
Text WithPlainPowers(const Text& unit)
{
    std::u16string text(unit.Units());
    // The text grows by a "^" at each find. The digits behind it are plain by then, so the loop
    // passes over them without a second find.
    for (std::size_t i = 0; i < text.size(); ++i)
        if (const Text exponent = QarZebReadSuperscript(View(text).substr(i)); exponent.GetLengthInChar())
            text.replace(i, exponent.Units().size(), u'^' + std::u16string(exponent.Units()));
    Text plain(text);
    // The blanks come last, since "m ** 2" only has its "^" after this replacement.
    plain.ReplaceAll("**", "^");
    plain.ReplaceAll(" ^", "^");
    plain.ReplaceAll("^ ", "^");
    return plain;
}

Sides Read(const Text& unit)
{
    const Text written = WithPlainPowers(unit);
    constexpr View signs = u" */_·()";
    if (unit.Units().find_first_of(u"*·") == 0) return {}; // 5*A
    if (std::ranges::count(written.Units(), u'(') != std::ranges::count(written.Units(), u')')) return {};
    Sides sides;
    // Set by the first "/" or "_" and not reset: in "W/m2/K" and in "W/(m2*K)", all that follows
    // is below. Brackets only part the factors.
    bool isDivisor = false;
    for (View rest = written.Units(); !rest.empty();) {
        if (signs.find(rest[0]) != View::npos) {
            isDivisor = isDivisor || rest[0] == u'/' || rest[0] == u'_';
            rest.remove_prefix(1);
            continue;
        }
        const View factor = rest.substr(0, rest.find_first_of(u" */_·()^"));
        rest.remove_prefix(factor.size());
        const bool isPower = rest.starts_with(u'^'), isNegative = rest.starts_with(u"^-");
        rest.remove_prefix(isPower + isNegative);
        // Only digits behind "^" are a power here. Those of "m2" stay in the factor, since they
        // belong to the symbol.
        const std::size_t digits = isPower ? std::ranges::find_if_not(rest, QarIsDigit) - rest.begin() : 0;
        // A negative power changes the side. "m*s^-2" puts m above and s2 below, as "m/s^2" does,
        // and both give m_s2.
        Join(isDivisor == isNegative ? sides.above : sides.below, factor, rest.substr(0, digits));
        rest.remove_prefix(digits);
    }
    return sides;
}

// Quotients

// The symbol that the unit has as a factor of a product; empty when it can't be one. Coefficients count differences of
// temperature, so degC becomes K.
Text AsFactor(View symbol)
{
    const Text own = symbol == u"l" ? "L" : OwnName(symbol);
    const QarIZebUnit_var unit = FindUnit(own.GetLengthInChar() ? own : Text(symbol));
    // A unit whose zero isn't that of its MKS unit can't be a factor. It becomes K if its step is
    // 1, as for degC, and is refused otherwise, as degF is.
    if (!unit || unit->ConvertToMKS(0) == 0) return unit ? unit->Symbol() : Text();
    return unit->ConvertToMKS(1) - unit->ConvertToMKS(0) == 1 ? "K" : "";
}

// "m2K4" as {m2, K**4}. The longest units count: "mmK" has millimetres. Empty when it isn't made of units.
std::vector<Text> Factors(View product)
{
    // Tries the longest piece first and goes on to a shorter one when the rest can't be split, so
    // a long match that leads nowhere does no harm. For "m2K", m2 is taken and K left to the next
    // call. No piece reaches over a "*".
    for (std::size_t length = std::min(product.find(u'*'), product.size()); length > 0; --length) {
        const View unit = product.substr(0, length);
        // A last digit from 2 to 9 may be a power, but it only counts as one when the symbol with
        // its digit is no unit itself.
        const bool isPower = unit.size() > 1 && unit.back() >= u'2' && unit.back() <= u'9';
        Text factor = AsFactor(unit);
        if (!factor.GetLengthInChar() && isPower) {
            factor = AsFactor(unit.substr(0, length - 1));
            if (factor.GetLengthInChar()) factor += "**" + Text(unit.substr(length - 1));
        }
        if (!factor.GetLengthInChar()) continue;
        std::vector<Text> factors = {factor};
        if (length == product.size()) return factors;
        const std::vector<Text> others = Factors(product.substr(length + (product[length] == u'*')));
        if (others.empty()) continue;
        factors.insert(factors.end(), others.begin(), others.end());
        return factors;
    }
    return {};
}

Text Joined(const std::vector<Text>& factors)
{
    Text product;
    // The first factor has no 1, because its number comes from outside: {m2, K} gives "m2*1K", and
    // FindQuotient puts a 1 before it in a divisor.
    for (const Text& factor : factors) product += (product.GetLengthInChar() ? "*1" : "") + factor;
    return product;
}

// Feeds and the volumes of pumps count by the turn: 0.2 mm/U
bool CountsByTurn(const Sides& sides)
{
    // The "U" has to stand alone below a unit of length or volume; elsewhere the letter isn't
    // taken for a turn.
    const QarIZebUnit_var unit = sides.below == u"U" ? FindUnit(Text(sides.above)) : NULL_var;
    const Text measured = unit ? unit->Magnitude()->Name() : Text();
    return measured == "Length" || measured == "Volume";
}

// What is counted has no unit: 0.05 mm/tooth
bool IsPiece(View word)
{
    constexpr View pieces[] = {u"tooth", u"piece", u"pc", u"pcs", u"part", u"hole", u"Zahn", u"Stück", u"Stk"};
    return std::ranges::find(pieces, word) != std::end(pieces);
}

// Whether "*" comes before any bracket. Behind it stands another factor of the text, as in 5N_m2*s.
bool HasFactorBehind(View unit)
{
    const std::size_t product = unit.find_first_of(u"*·");
    // Without a product the place is npos, the comparison fails and `substr`, which would throw
    // there, isn't called. In "W/(m2*K)" the sign comes behind the bracket, and "**" is a power,
    // so neither counts.
    return product < unit.find(u'(') && !unit.substr(product).starts_with(u"**");
}

// Whether a word behind the first one is a name: L in N/(L*h^2)
bool HasName(View unit, const std::function<bool(const Text&)>& isName)
{
    constexpr View signs = u" */·()^";
    // Starts at the first sign, so the word before it isn't asked about, but the L of "/L" is. For
    // the last word, `next` is npos and the length reaches to the end.
    std::size_t sign = unit.find_first_of(signs);
    while (sign != View::npos) {
        const std::size_t next = unit.find_first_of(signs, sign + 1);
        const View word = unit.substr(sign + 1, next - sign - 1);
        if (!word.empty() && isName(Text(word))) return true;
        sign = next;
    }
    return false;
}

// Prefixes

// Whether the symbols only differ by the prefixes m and M. "Min" has none, and nobody counts in megametres.
bool HasOtherPrefix(const Text& written, const Text& own)
{
    const bool differs = (written[0] == 'm' && own[0] == 'M') || (written[0] == 'M' && own[0] == 'm');
    if (!differs || own.Units().starts_with(u"mm")) return false;
    const QarIZebUnit_var unit = FindUnit(own), base = FindUnit(own.SubString(1, -1));
    // The unit without its first letter has to measure the same, or that letter is no prefix: mg
    // and g are both masses, while min is a time and in a length.
    return unit && base && unit->Magnitude() == base->Magnitude();
}

// 2000kg for 2Mg
Text WithoutPrefix(const QarZebMeasure& measure)
{
    const Text& symbol = measure.symbol;
    const bool isMega = symbol.Units().starts_with(u'M');
    const Text unprefixed = symbol.SubString(1, -1);
    if (!HasOtherPrefix(symbol, (isMega ? "m" : "M") + unprefixed)) return {};
    // This can't be null, as HasOtherPrefix has just found the same unit as its base.
    const QarIZebUnit_var unit = FindUnit(unprefixed);
    // The prefix goes into the number before the conversion: 2Mg are 2e6 g, which makes 2000 kg.
    // For a small m, the number is divided by 1000 instead.
    const double number = unit->ConvertToMKS(isMega ? measure.number * 1e6 : measure.number / 1e3);
    return QarZebNumbersDisplay::Text(number, 15) + unit->Magnitude()->MKSUnit()->Symbol();
}

// Fractions

// Whether something is measured in 1/unit, as frequencies are in 1/s.
bool IsDivisor(const QarIZebUnit_var& unit)
{
    QarIZebMKSUnit_var inverse;
    QarZebMKSUnit::Plain()->Divide(unit->Magnitude()->MKS(), inverse);
    // WithDecimals leaves such units alone, since "3/8s" may as well mean 3 divided by 8s.
    return !!QarParmDictionary::FindMagnitude(inverse->Name());
}

// 0.375in for 3/8in, and 1.375in for 1 3/8in
Text WithDecimals(const QarZebMeasure& measure)
{
    // In "1 3/8in", 1 is the number and "3/8in" the symbol, which is then read once more. The
    // symbol mustn't be empty here; QarZebFindMeantValue sees to that.
    const bool hasWhole = QarIsDigit(measure.symbol.Units()[0]) && measure.number == std::trunc(measure.number);
    const auto fraction = hasWhole ? QarZebMeasure::Read(measure.symbol) : measure;
    if (!fraction || !fraction->symbol.Units().starts_with(u'/')) return {};
    const auto divisor = QarZebMeasure::Read(fraction->symbol.SubString(1, -1));
    constexpr double denominators[] = {2, 3, 4, 8, 16, 32, 64}; // unlike the two voltages in 230/400V
    if (!divisor || std::ranges::find(denominators, divisor->number) == std::end(denominators)) return {};
    const Text meant = QarZebFindMeantUnit(divisor->symbol), symbol = meant.GetLengthInChar() ? meant : divisor->symbol;
    const QarIZebUnit_var unit = FindUnit(symbol);
    if (!symbol.GetLengthInChar() || !unit || IsDivisor(unit)) return {};
    // The fraction takes the sign of the whole number, so -1 3/8 becomes -1.375 and not -0.625.
    const double part = fraction->number / divisor->number,
                 number = hasWhole ? measure.number + std::copysign(part, measure.number) : part;
    return QarZebNumbersDisplay::Text(number, 15) + symbol;
}

// In any letter case, also that of its prefix.
Text FindSymbol(const Text& written)
{
    // An existing unit gives an empty text as well, so callers that need the unit fall back on
    // what was written.
    if (written.GetLengthInChar() > QarZebLongestUnit || FindUnit(written)) return {};
    // The table comes before the notation, for Read would part "U/min" into U and min.
    if (const Text own = OwnName(written.Units()); own.GetLengthInChar()) return own;
    const Text symbol = Read(written).Symbol();
    if (FindUnit(symbol)) return symbol;
    if (symbol.GetLengthInChar() < 2) return {}; // a single letter is rather a name
    QarZebSpelling spelling(symbol);
    for (const QarIZebMagnitude_var magnitude : QarTypeRegistry::Get().Magnitudes())
        for (const QarIZebUnit_var unit : *magnitude->Units()) spelling.Compare(unit->Symbol());
    return spelling.Found();
}
} // namespace

Text QarZebFindMeantUnit(const Text& written)
{
    const Text symbol = FindSymbol(written);
    // Putting mg for "Mg" would change the quantity by a factor of 1e9, so nothing is told here.
    // QarZebFindMeantValue changes the number instead.
    return symbol.GetLengthInChar() && HasOtherPrefix(written, symbol) ? Text() : symbol;
}

Text QarZebFindTypedUnit(const Text& written) { return written == "l" ? "L" : QarZebFindMeantUnit(written); }

QarIZebUnit_var QarZebReadUnit(const Text& written)
{
    const Text meant = QarZebFindMeantUnit(written), symbol = meant.GetLengthInChar() ? meant : written;
    return symbol.GetLengthInChar() ? FindUnit(symbol) : NULL_var;
}

QarIZebMagnitude_var QarZebFindMeantMagnitude(const Text& written)
{
    // FindSymbol's answer is good enough even where only m and M differ, because the magnitude is
    // the same with either prefix.
    const Text symbol = FindSymbol(written);
    const QarIZebUnit_var unit = FindUnit(symbol.GetLengthInChar() ? symbol : written);
    return unit ? unit->Magnitude() : NULL_var;
}

static Text FindQuotient(const Text& written, const std::function<bool(const Text&)>& isName, bool isValue)
{
    if (written.GetLengthInChar() > QarZebLongestUnit || QarZebFindMeantUnit(written).GetLengthInChar()) return {};
    if (HasFactorBehind(written.Units()) || HasName(written.Units(), isName)) return {};
    // The 1 of "1/min" is dropped, since Factors would look for a unit in it.
    Sides sides = Read(written.Units().starts_with(u"1/") ? written.SubString(1, -1) : written);
    if (CountsByTurn(sides)) sides.below = u"turn";
    const auto& [above, below] = sides;
    const std::vector<Text> dividend = Factors(above), divisor = Factors(below);
    if (IsPiece(below)) return Joined(dividend);
    // Gives up when the divisor, or a dividend that was written, can't be split into units. A
    // dividend that is missing altogether is fine, as in "/min".
    if (divisor.empty() || dividend.empty() != above.empty()) return {};
    // In a formula, 1500min^-1 is mostly a speed in rpm.
    const QarIZebUnit_var first = above.empty() ? FindUnit(divisor[0]) : NULL_var;
    if (first && first->Magnitude()->Name() == "Time" && !isValue) return {};
    // In 5/A, 5N/A and 5N/A4, a parameter is missing.
    const View sureLetters = isValue ? u"Kmshl" : above.empty() ? u"K" : u"Kmsl";
    const bool isLetter = below.size() == 1 || (below.size() == 2 && QarIsDigit(below[1]));
    // A single letter, with a digit or without, is only doubtful behind a "/". So "A^-1" can give
    // /1A while "/A" gives nothing, and K passes in each case, being in all three lists.
    const bool isSure = !isLetter || written.SearchSubString("/") < 0 || sureLetters.find(below[0]) != View::npos;
    if (!isSure) return {};
    // For "W/m2K", the factors {W} and {m2, K} give "W/(1m2*1K)". Without the brackets, K would
    // end up in the dividend.
    return Joined(dividend) + (divisor.size() > 1 ? "/(1" + Joined(divisor) + ")" : "/1" + Joined(divisor));
}

Text QarZebFindMeantQuotient(const Text& written, const std::function<bool(const Text&)>& isName)
{
    return FindQuotient(written, isName, false);
}

Text QarZebFindTypedQuotient(const Text& written, const std::function<bool(const Text&)>& isName)
{
    const View whole = written.Units();
    // "min-1" lacks the "^" by which Read knows a power, so it is put in before the last two
    // characters.
    const bool lacksSign = whole.ends_with(u"-1") && !whole.ends_with(u"^-1");
    return FindQuotient(lacksSign ? Text(whole.substr(0, whole.size() - 2)) + "^-1" : written, isName, true);
}

Text QarZebFindMeantRotation(const Text& written)
{
    // A typed value has no parameters in it, so no word counts as a name.
    const Text quotient = QarZebFindTypedQuotient(written, [](const Text&) { return false; });
    // The number stays as it is: 1450 with "/min" is 1450rpm. Other quotients, such as /1h, give
    // an empty text.
    return quotient == "/1min" ? "rpm" : quotient == "/1s" ? "rad_s" : "";
}

Text QarZebFindMeantValue(const Text& written)
{
    const auto measure = QarZebMeasure::Read(written);
    if (!measure || !measure->symbol.GetLengthInChar() || FindUnit(measure->symbol)) return {};
    const Text value = WithoutPrefix(*measure);
    return value.GetLengthInChar() ? value : WithDecimals(*measure);
}
