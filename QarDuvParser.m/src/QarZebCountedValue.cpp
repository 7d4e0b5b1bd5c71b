/*
 * Deals with a unit that is written behind a whole value, as in Width in inch or F/A [N/mm²].
 * InWords looks for the spoken form at a given word, InBrackets for a bracket at the end of the
 * text, and both describe what they find as a Counted. InUnit then writes the value with a
 * division or multiplication by one unit. Where the value needs no such change, the proposal is to
 * delete the unit.
 */
#include "QarZebCountedValue.h"

#include "ExpressionGrammar.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarMsgCatalog.h"
#include "QarZebContext.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebMajordome.h"
#include "QarZebPartOfText.h"
#include "QarZebTerm.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <optional>

using Text = QarUnicodeString;

namespace
{
struct Counted {
    std::size_t begin, sign, end; // of the value, of "in" or the bracket, and the word behind the unit
    QarIZebUnit_var unit;
    QarIZebType_var result;
    bool isSpoken; // a ratio [%] stays one
};

// Also its name in words, which nobody writes behind a number.
QarIZebUnit_var ReadUnit(const Text& written)
{
    constexpr struct {
        std::u16string_view spoken;
        const char* symbol;
    } names[] = {{u"inches", "in"},      {u"feet", "ft"},        {u"millimeters", "mm"}, {u"millimetres", "mm"},
                 {u"centimeters", "cm"}, {u"centimetres", "cm"}, {u"meters", "m"},       {u"metres", "m"},
                 {u"grams", "g"},        {u"kilograms", "kg"},   {u"seconds", "s"},      {u"minutes", "min"},
                 {u"hours", "h"},        {u"percent", "%"}};
    const auto* name = std::ranges::find(names, written.Units(), [](const auto& row) { return row.spoken; });
    // What isn't in the table is read as it was written, so symbols work too.
    return QarZebReadUnit(name == std::end(names) ? written : Text(name->symbol));
}

// Millimetres in a metre, and the like, which only numbers need.
bool Converts(const QarZebWords& words, std::size_t word)
{
    double number = 0;
    const bool isPlain = words.IsNumber(word) && !words.IsUnit(word + 1);
    // 10 and 1000 count as such factors. 25 doesn't, and neither does a number with its own unit,
    // like 10mm.
    return isPlain && words.Text(word, word + 1).ConvertToNum("%lf", number) && std::fmod(number, 10) == 0;
}

bool IsList(QarZebMajordome& names, const Text& name)
{
    const QarIZebFvar_var named = names.FindHolder(QarZebValueServices::SuppressBackQuote(name));
    return named && named->Node().ValueType()->IsaKindOf(QarZebContext::ListType);
}

// F/A [N/mm²], at the end of the text
std::optional<Counted> InBrackets(QarZebMajordome& names, const QarZebWords& words, const QarIZebType_var& result)
{
    const std::size_t end = words.End(), sign = words[end - 1].kind == ']' ? words.BracketAround(end - 1) : end;
    // A bracket at the very beginning has no value in front of it that it could measure.
    if (sign <= QarZebWords::First || words[sign].kind != '[') return {};
    for (std::size_t i = QarZebWords::First; i < sign; ++i)
        if (words[i].kind == '[') return {}; // F [N]/A [mm²]
    const Text unit = words.Text(sign + 1, end - 1);
    // Behind a list, a bracket is no unit, and neither is a text that is the name of a parameter.
    if (IsList(names, words.Text(sign - 1, sign)) || names.FindHolder(unit)) return {};
    const QarIZebUnit_var read = QarZebReadUnit(unit);
    if (!read) return {};
    // If no type is expected, the unit's own magnitude is. A pressure followed by [N/mm²] then
    // fits already, and only the bracket is superfluous.
    const QarIZebType_var wanted = result ? result : QarIZebType_var(read->Magnitude());
    return Counted{words.BeginOfValue(sign, QarZebBinding::Sum), sign, end, read, wanted, false};
}

// Width in inch
std::optional<Counted> InWords(QarZebMajordome& names, const QarZebWords& words, std::size_t sign,
                               const QarIZebType_var& result)
{
    constexpr std::size_t mostWords = 6; // N / ( m * K )
    const bool isSign = words.Is(sign, u"in") || words.Is(sign, u"to") || words.Is(sign, u"as");
    if (!isSign || !(words.EndsOperand(sign - 1) || words[sign - 1].kind == LIST_NAME)) return {};
    const std::size_t begin = words.BeginOfValue(sign, QarZebBinding::Sum);
    // Tries the longest text first, so that N/m isn't taken for N with something behind it.
    for (std::size_t end = std::min(sign + 1 + mostWords, words.End()); end > sign + 1; --end) {
        const Text unit = words.Text(sign + 1, end);
        const QarIZebUnit_var read = names.FindHolder(unit) ? QarIZebUnit_var() : ReadUnit(unit);
        if (!read) continue;
        // In L = Width in inch, the type of L decides what is wanted. Without a typed name before
        // the equals sign, it is the type that the caller expects.
        const bool isAssigned = words[begin - 1].kind == '=' && words.TypeOf(begin - 2, names);
        return Counted{begin, sign, end, read, isAssigned ? words.TypeOf(begin - 2, names) : result, true};
    }
    return {};
}

// Empty where the unit can't be meant.
Text InUnit(const Text& value, const QarIZebType_var& type, const Counted& counted)
{
    const QarIZebMagnitude_var measured = type, wanted = counted.result;
    const Text operand = QarZebBesideText(value), unit = counted.unit->Symbol();
    // Only real values can be counted in a unit, and a measured one only in a unit of its own
    // magnitude: a length in seconds gives nothing.
    if (!type || !type->IsaReal() || (measured && !(counted.unit->Magnitude() == measured))) return {};
    // A ratio of 0.5 in percent becomes 0.5/1%, which is 50.
    if (!measured && !wanted && counted.isSpoken && unit == "%") return operand + "/1%";
    // Value and result are both measured or both plain, so there is nothing to convert.
    if (!measured == !wanted) return value;
    // A unit whose zero lies elsewhere can't be handled by a factor. 20degC becomes (20degC -
    // 0degC)/1K, which is 20; other cases of such units are given up.
    if (counted.unit->ConvertToMKS(0) != 0) return unit == "degC" && measured ? "(" + operand + " - 0degC)/1K" : Text();
    // A measured value becomes a number and a number a measured value: Width/1in is 2 for 50.8mm,
    // and 2*1in is a length.
    return operand + (measured ? "/1" : "*1") + unit;
}
} // namespace

QarZebWayOut QarZebInsteadOfCounted(QarZebMajordome& names, const QarZebWords& words, std::size_t word,
                                    const QarIZebType_var& result)
{
    // The bracket is only looked for if there is no spoken unit at this word.
    const auto inWords = InWords(names, words, word, result),
               counted = inWords ? inWords : InBrackets(names, words, result);
    if (!counted) return {};
    const auto& [begin, sign, end, unit, wanted, isSpoken] = *counted;
    // The formula already converts by a factor of its own, and another unit would convert it
    // twice.
    for (std::size_t i = begin; i < sign; ++i)
        if (Converts(words, i)) return {}; // 10*p*A [N]
    const Text value = words.Text(begin, sign), own = InUnit(value, QarZebPartOfText(names, value).type, *counted);
    // Empty means that the unit can't be meant, and an unchanged value that it isn't needed.
    // Neither gives a replacement.
    if (own.GetLengthInChar() && !(own == value)) return words.Instead(begin, end, words.Replacing(begin, end, own));
    // A spoken unit that can't be meant gets no proposal, but one in brackets is still reported as
    // superfluous below.
    if (isSpoken && !own.GetLengthInChar()) return {};
    const Text shown = QarGetNlsString("QarZebErrors", "Word", {words.Text(sign, end)});
    const int behind = words[sign - 1].Behind(), last = words[end - 1].Behind();
    // Deletes from behind the value to behind the unit, with the blank between them. In Width in
    // inch, the value ends at 5 and the unit at 13, so 8 characters go.
    return {QarGetNlsString("QarZebErrors", "SignSuperfluous", {"", shown}), {{behind, last - behind, ""}}};
}
