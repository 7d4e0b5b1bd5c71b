/*
 * Turns assignments and declarations in foreign notation into commands that work here. Each entry
 * point first brings the text into the form "NAME = VALUE" or "NAME: TYPE = VALUE" and then asks
 * HowToWrite or HowToCompute for something better; when they give nothing, the rewritten text
 * itself becomes the command. An empty string means that the text isn't such a case, so the caller
 * can go on with other explanations.
 */
#include "ForeignAssignment.h"

#include "ArgumentTypes.h"
#include "CountedFormula.h"
#include "DocumentNames.h"
#include "ForeignHead.h"
#include "ParameterText.h"
#include "QarBlanks.h"
#include "ValueAdvice.h"

#include <algorithm>

// "Dim Width As Length". Names may have an "As" in them, too: Drawn As Mass Point, or with a type, Same As Length:
// Angle
static ForeignHead::Argument ReadTypedName(std::u16string_view name)
{
    // The last " As " counts, since a name may contain one. Drawn As Mass Point still fails,
    // because "Mass Point" isn't a single word, and a ":" anywhere rules the form out.
    constexpr std::u16string_view as = u" As ";
    const std::size_t place = name.rfind(as);
    if (place == name.npos || FindSign(u":", name) != name.npos) return {};
    const std::u16string_view type = QarTrimmed(name.substr(place + as.size()));
    const auto isWord = [](std::u16string_view text) { return LengthOfWord(text) == text.size(); };
    const ForeignHead::Argument typed =
        ForeignHead::ReadArgument((QarUnicodeString(name.substr(0, place)) + ": " + QarUnicodeString(type)).Units());
    return isWord(type) && isWord(typed.name.Units()) ? typed : ForeignHead::Argument();
}

// With ":" and "=" where others have "As", ":=" or "==". Empty when it has none of these.
static QarUnicodeString InOwnSigns(const QarUnicodeString& declaration)
{
    // "Width := 5mm" has its "=" at 7 and its value from 8 on; the left side "Width :" ends with
    // ":", so this gives "Width = 5mm". In "Width == 5mm" the value begins two places behind the
    // first "=", which tells the other sign. A plain "Width = 5mm" has neither and gives an empty
    // string.
    const std::u16string_view whole = declaration.Units();
    const std::size_t equals = std::min(FindSign(u"=", whole), whole.size()),
                      value = std::min(whole.find_first_not_of(u'=', equals), whole.size());
    const std::u16string_view left = whole.substr(0, equals), name = left.substr(0, left.find_last_not_of(u": ") + 1);
    const ForeignHead::Argument typed = ReadTypedName(name);
    const bool isTyped = typed.type.GetLengthInChar(), hasValue = value < whole.size(),
               hasOtherSign = left.ends_with(u':') || value > equals + 1;
    if (!isTyped && !(hasValue && hasOtherSign)) return {};
    return (isTyped ? InCommand(typed.name) + ": " + typed.type : QarUnicodeString(name)) +
           (hasValue ? " = " + Trimmed(whole.substr(value)) : "");
}

std::string HowToDeclare(const QarUnicodeString& declaration, const QarISpecObject_var& root)
{
    const QarUnicodeString own = InOwnSigns(declaration);
    if (!own.GetLengthInChar()) return "";
    const std::string meant = HowToWrite(own, root);
    return meant.empty() ? AsArgument("parameter " + own) : meant;
}

static bool IsType(const QarUnicodeString& word)
{
    // The "x" is only there to make an argument out of the word; its type stays empty unless the
    // word is a known type or resembles one.
    return ForeignHead::ReadArgument(("x: " + word).Units()).type.GetLengthInChar();
}

static std::string HowToReact(const ForeignHead& head, const QarISpecObject_var& root)
{
    return AsArgument("reaction " + InCommand(head.name) + " = " + ArgumentTypes({}, head.body, root).Body().text);
}

std::string HowToAssign(const char* command, const QarUnicodeString& assignment, const QarISpecObject_var& root)
{
    const DocumentNames names(root);
    const std::optional<ForeignHead> head = ForeignHead::Read(assignment);
    const bool isKnown = head && names.FindParameter(head->name);
    // Has to come before the value is looked at: the right side of a reaction is a body to run.
    if (command == std::string_view("reaction ")) return isKnown ? HowToReact(*head, root) : "";

    const auto [name, type, value] = ReadDeclaration(assignment);
    const bool hasType = type && value;
    const std::string inUnit =
        HowToGiveInUnit(command, hasType ? name + " [" + *type + "] = " + *value : assignment, root);
    if (!inUnit.empty()) return inUnit;

    const auto isInput = [&](const ForeignHead::Argument& argument) {
        return static_cast<bool>(names.FindParameter(argument.name)); // else a unit, or a place in a list
    };
    // An empty type counts too, as in "Width: = 5mm". When this is false, the next line lets only
    // a known head pass, so head may be dereferenced below. With Width(Height) = 2*Height, each
    // argument must be a parameter; no arguments at all will do as well.
    const bool isTyped = hasType && (IsType(*type) || !type->GetLengthInChar()) && names.FindParameter(ReadName(name));
    if (!isTyped && !(isKnown && std::ranges::all_of(head->arguments, isInput))) return "";
    const QarUnicodeString lead = (isTyped ? name : InCommand(head->name)) + " = ",
                           body = isTyped ? *value : head->body;
    const std::string meant =
        command == std::string_view("set ") ? HowToWrite(lead + body, root) : HowToCompute(lead + body, root, command);
    return meant.empty() ? AsArgument(command + lead + body) : meant;
}
