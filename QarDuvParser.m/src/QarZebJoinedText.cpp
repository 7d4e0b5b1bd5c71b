/*
 * Writes an expression that gives a text, from fixed parts and values, and turns a measured value
 * into the plain number that such a text shows. Fixed parts gather in part_ until a value is
 * joined or the whole is asked for; only then are they quoted and moved behind what own_ holds.
 * QarZebValueInText stands apart from that class: it takes a value and the text behind it, and
 * divides by a unit found from both.
 */
#include "QarZebJoinedText.h"

#include "ExpressionGrammar.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebPartOfText.h"
#include "QarZebWords.h"

#include <algorithm>

using Text = QarUnicodeString;
using View = std::u16string_view;

// With nothing written before, Own() gives "" in quotes, so the sum still begins with a text.
// Write("M"), Join("Size"), Write("x") and Join("Length") give "M" + Size + "x" + Length.
void QarZebJoinedText::Join(const Text& value)
{
    own_ = Own() + " + " + value;
    part_ = "";
}

// Between two values joined in a row no empty literal is put.
Text QarZebJoinedText::Own() const
{
    if (!part_.GetLengthInChar() && own_.GetLengthInChar()) return own_;
    Text written = part_;
    // Backslashes go first, or those put before the quotes would be doubled as well.
    written.ReplaceAll("\\", "\\\\");
    written.ReplaceAll("\"", "\\\"");
    return own_ + (own_.GetLengthInChar() ? " + \"" : "\"") + written + "\"";
}

// " mm long" begins with one, " in stock" doesn't.
static QarIZebUnit_var UnitAtBegin(View text)
{
    text.remove_prefix(std::min(text.find_first_not_of(u"\" "), text.size()));
    const std::size_t end = std::min(text.find_first_of(u"\" ,;:)]"), text.size());
    const View word = text.substr(0, end), behind = text.substr(end);
    const bool goesOn = behind.find_first_not_of(u"\" ,;:)]") != View::npos;
    // " in" alone is the unit, while in " in stock" a further word follows and no unit is read.
    return word.empty() || (word == u"in" && goesOn) ? QarIZebUnit_var() : QarZebReadUnit(Text(word));
}

// ROUND(Width) rounds the number, too.
static bool Rounds(const QarZebWords& words)
{
    constexpr View functions[] = {u"round", u"int", u"floor", u"ceil", u"ceiling", u"trunc", u"fix", u"cint"};
    const std::size_t name = QarZebWords::First, bracket = name + 1;
    // The call has to be the whole value and have one argument: ROUND(Width) + 1 and ROUND(Width,
    // 2) are no such case.
    return words[name].kind == FUNCTION_NAME && words.EndOfBracket(bracket) == words.End() &&
           words.Arguments(bracket).size() == 1 &&
           std::ranges::any_of(functions, [&](View function) { return words.Is(name, function); });
}

// Of a sum such as Width + 2, whose numbers lack their unit, too.
static QarIZebMagnitude_var MeasuredIn(const QarZebWords& words, QarZebMajordome& names)
{
    for (std::size_t i = QarZebWords::First; i < words.End(); i = words.EndOfOperator(i)) {
        const std::size_t begin = i;
        i = words.EndOfValue(begin, QarZebBinding::Rest);
        const QarIZebMagnitude_var measured = QarZebPartOfText(names, words.Text(begin, i)).type;
        // The first measured operand decides. Without progress the loop has to end here, too.
        if (measured || i == begin) return measured;
    }
    return {};
}

Text QarZebValueInText(const Text& value, const Text& behind, QarZebMajordome& names)
{
    const QarZebWords words(value);
    // The division belongs inside the brackets, before the rounding: ROUND(Width) in front of "
    // mm" becomes ROUND(Width/1mm).
    if (Rounds(words)) {
        const std::size_t argument = QarZebWords::First + 2;
        return words.Text(QarZebWords::First, argument) +
               QarZebValueInText(words.Text(argument, words.End() - 1), behind, names) + ")";
    }
    const Text shown = QarZebBesideText(value);
    const QarIZebMagnitude_var whole = QarZebPartOfText(names, value).type,
                               measured = whole ? whole : MeasuredIn(words, names);
    if (!measured) return shown;
    // A unit of another magnitude is ignored: a length in front of " kg" is divided by the unit of
    // lengths.
    const QarIZebUnit_var told = UnitAtBegin(behind.Units()),
                          unit = told && told->Magnitude() == measured ? told : measured->Unit();
    // This scale doesn't begin at absolute zero, so a mere division would give the wrong number.
    if (unit->Symbol() == "degC") return "(" + shown + " - 0degC)/1K";
    const bool isTemperature = measured->Unit()->Symbol() == "K"; // which print shows from absolute zero
    return isTemperature && !(told && told == unit) ? shown : shown + "/1" + unit->Symbol();
}
