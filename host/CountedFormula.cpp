/*
 * Turns equations that write a unit beside each parameter into commands that the language
 * understands. ReadCounted recognises one parameter with its unit at the start of a text, and
 * CountValues uses it to replace each of them in a body by a plain number. The two public
 * functions read the left side the same way, build the command and try it. They return an empty
 * text as soon as something doesn't fit, so a caller can offer any other result as it is.
 */
#include "CountedFormula.h"

#include "MeantFormula.h"
#include "ParameterText.h"
#include "QarBlanks.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarNameForms.h"
#include "QarTypeRegistry.h"
#include "QarZebFindMeant.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebFindSlip.h"
#include "QarZebParameterPath.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
using Text = QarUnicodeString;
using View = std::u16string_view;

// A parameter that stands before its unit.
struct Counted {
    Text name, unit;
    // Counts from the start of the name to behind the unit, with blanks and brackets: 7 for "p
    // [bar]", 5 for "p/bar".
    std::size_t length; // of both in the text
};

// Turns a minute are a speed here, else a frequency.
QarIZebUnit_var FindUnit(const Text& written, const QarIZebParm_var& parameter)
{
    const bool isSpeed = parameter->Type()->Name() == "AngularSpeed",
               isTurns = isSpeed && QarZebFindMeantRotation(written) == "rpm";
    const QarIZebUnit_var unit = QarZebReadUnit(isTurns ? "rpm" : written);
    // The unit has to measure what the parameter is. For a length d, "d [bar]" gives no unit, so
    // it isn't taken for a counted parameter.
    return unit && unit->Magnitude() == QarIZebMagnitude_var(parameter->Type()) ? unit : QarIZebUnit_var();
}

// The length of the name at the start, or 0 if there is none. A back quote that is never closed
// takes the rest: find gives npos, the minimum is size - 1, and 1 more is the size.
std::size_t EndOfName(View text)
{
    if (text.starts_with(u'`')) return std::min(text.find(u'`', 1), text.size() - 1) + 1;
    const auto isOfName = [](char16_t c) { return QarIsOfWord(c) || c == u'\\'; };
    return std::ranges::find_if_not(text, isOfName) - text.begin();
}

// p [bar], d (mm), p/bar and v/(m/min)
std::optional<Counted> ReadCounted(View text, const QarISpecObject_var& root)
{
    const std::size_t end = EndOfName(text), sign = std::min(text.find_first_not_of(u' ', end), text.size());
    const Text name = QarZebValueServices::SuppressBackQuote(Text(text.substr(0, end)));
    const QarIZebParm_var parameter = end ? QarIZebParm_var(QarZebFindByPath(root, name)) : QarIZebParm_var();
    // The comparison adds 1 where a bracket follows the slash: in "v/(m/min)" the slash is at 1,
    // so first is 2.
    const std::size_t first = sign + text.substr(sign).starts_with(u"/("); // the bracket, or the sign of the quotient
    if (!parameter || first == text.size() || View(u"[(/").find(text[first]) == View::npos) return {};
    const char16_t open = text[first];
    const bool isAlone = open == u'/';
    // A unit without brackets ends at the next operator or blank, one in brackets only at its own
    // closing sign. So "m/min" needs the brackets.
    const View closing = isAlone ? u" */·×+-)" : open == u'[' ? u"]" : u")";
    const std::size_t behind = text.find_first_of(closing, first + 1), close = std::min(behind, text.size());
    const QarIZebUnit_var unit = FindUnit(Trimmed(text.substr(first + 1, close - first - 1)), parameter);
    // Only a unit without brackets may reach to the end of the text; an open bracket without its
    // partner is refused.
    if (!unit || (behind == View::npos && !isAlone)) return {};
    return Counted{name, unit->Symbol(), close + !isAlone};
}

// A quotient beside a sign that ties closer, as in 1/d [mm] and d [mm]².
bool NeedsBrackets(View before, View behind)
{
    const View next = QarTrimmed(behind);
    return QarTrimmed(before).ends_with(u'/') || next.starts_with(u"**") || next.starts_with(u'^') ||
           QarZebReadSuperscript(next).GetLengthInChar();
}

// The text with numbers instead of its parameters. Empty where none has a unit.
Text CountValues(View text, const QarISpecObject_var& root)
{
    Text counts;
    bool isCounted = false;
    while (!text.empty()) {
        const auto counted = ReadCounted(text, root);
        // A name without a unit is passed over as a whole, so that the p in "xp [bar]" isn't taken
        // for the parameter p. At least one character goes each time, or the loop wouldn't end at
        // signs.
        const std::size_t length = counted ? counted->length : std::max<std::size_t>(EndOfName(text), 1);
        const View written = text.substr(0, length);
        text.remove_prefix(length);
        const Text number =
            counted ? QarZebValueServices::AsWritten(counted->name) + "/1" + counted->unit : Text(written);
        // "p [bar]" becomes p/1bar. In "1/d [mm]" the brackets keep the quotient together:
        // 1/(d/1mm), not 1/d/1mm.
        counts += counted && NeedsBrackets(counts.Units(), text) ? "(" + number + ")" : number;
        isCounted = isCounted || counted;
    }
    return isCounted ? counts : Text();
}
} // namespace

std::string HowToCountInUnits(const Text& assignment, const QarISpecObject_var& root)
{
    const auto [target, body] = ReadAssignment(assignment);
    const auto result = ReadCounted(target.Units(), root);
    // The left side has to be one parameter with its unit and nothing behind it.
    const bool isWhole = result && result->length == target.Units().size();
    const Text counts = isWhole ? CountValues(body.Units(), root) : Text();
    if (!counts.GetLengthInChar()) return "";
    // The unit of the result is multiplied at the end and must reach the whole sum: "a [cm] + 1"
    // for a Width in cm becomes (a/1cm + 1)*1cm.
    const bool isSum = FindSign(u"+-−", counts.Units()) != View::npos;
    const Text name = InCommand(result->name), value = isSum ? "(" + counts + ")" : counts;
    const auto formula = MeantFormula::Read(name + " = " + value + "*1" + result->unit, root);
    const QarIZebParm_var parameter = QarZebFindByPath(root, result->name);
    // The formula is offered only if it can be read, gives the parameter's type and has no wrong
    // units.
    const bool fits = formula && formula->Type() == parameter->Type() && !formula->FindWrongUnits().GetLengthInChar();
    return fits ? AsArgument("formula " + name + " = " + formula->Body()) : "";
}

std::string HowToGiveInUnit(const char* command, const Text& assignment, const QarISpecObject_var& root)
{
    const auto [target, number] = ReadAssignment(assignment);
    const auto result = ReadCounted(target.Units(), root);
    if (!result || result->length != target.Units().size()) return "";
    const QarIZebType_var type = QarIZebParm_var(QarZebFindByPath(root, result->name))->Type();
    // The number and the unit are joined, 2 and cm to 2cm. A mended form goes first if there is
    // one.
    const Text written = number + result->unit, mended = QarZebMendValue(type, written),
               value = mended.GetLengthInChar() ? mended : written;
    const bool fits = QarZebValueServices::TypeIsCompliant(type, value);
    return fits ? AsArgument(command + InCommand(result->name) + " = " + value) : "";
}
