/*
 * Reads names, values, declarations and calls from what the user types, and writes names, values
 * and commands back as text. FindSign cuts the text at signs outside back quotes, and ReadName
 * then removes these quotes. A new parameter has its type from behind ":" or, without one, from
 * the value itself, and ReadValue checks the value against the type before it is set. What can't
 * be read throws UnreadableParameter or UnreadableValue; the latter carries a mended value where
 * one is found.
 */
#include "ParameterText.h"

#include "ListText.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarIZebParmFactory.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarScriptError.h"
#include "QarScriptInOneLine.h"
#include "QarZebContext.h"
#include "QarZebExprFactory.h"
#include "QarZebExprServices.h"
#include "QarZebFindMeant.h"
#include "QarZebFindSlip.h"
#include "QarZebMethodDictionary.h"
#include "QarZebTypeOfConstant.h"
#include "QarZebValueServices.h"

#include <algorithm>

namespace
{
using View = std::u16string_view;
using Services = QarZebValueServices;

// A type of which values exist.
QarIZebType_var FindType(const QarUnicodeString& name)
{
    if (!name.GetLengthInChar()) throw UnreadableParameter("the type is missing");
    QarZebMethodDictionary::GetMethodDictionary()->InitMethods(); // libraries bring types, too
    const QarIZebType_var type = QarParmDictionary::FindType(name);
    const bool hasValues = type && type->IsaKindOf(QarZebContext::ObjectType) && type != QarParmDictionary::VoidType;
    if (hasValues) return type;
    throw UnreadableParameter(TellUnknownType(name));
}

// Without value. The engine's pointers are parameters of their own kind.
QarIZebParm_var Create(const QarIZebType_var& type, const QarUnicodeString& name)
{
    return QarZebExprServices::IsPointer(type) ? QarZebExprFactory::ExprFactory->CreateParm(type, name, 0)
                                               : QarParmDictionary::GetVolatileFactory()->CreateParm(type, name);
}

// Tells a mistyped number from a text once no type was found for the value. Signs, points and
// blanks before the first digit are skipped, so "- .5x" begins like a number, while "-" and "a5"
// don't.
bool BeginsLikeNumber(View value)
{
    const auto isBefore = [](char16_t sign) { return QarIsBlank(sign) || View(u"+-−–.").find(sign) != View::npos; };
    const auto first = std::ranges::find_if_not(value, isBefore);
    return first != value.end() && QarIsDigit(*first);
}

bool IsNumber(const QarUnicodeString& value) { return Services::TypeOfValue(value) != QarParmDictionary::StringType; }

// A single quote sign would be its own beginning and end, hence the size.
bool IsQuoted(View value) { return value.size() > 1 && value.starts_with('"') && value.ends_with('"'); }

// The type that a value tells.
QarIZebType_var TypeOf(const QarUnicodeString& value, const QarUnicodeString& name)
{
    if (const QarIZebType_var type = QarZebTypeOfConstant(value)) return type;
    // Words need no quotes to be a String: Material=steel works. Only what begins like a number is
    // refused, as it would otherwise become a text unnoticed.
    if (!BeginsLikeNumber(value.Units())) return QarParmDictionary::StringType;
    const QarUnicodeString asText = ". For a text, write " + name + ":String=" + QarInOneLine(value);
    UnreadableValue error("this is no number", QarZebFindSlip(value) + asText);
    error.otherwise = asText.CastToCharPtr();
    error.written = value;
    error.own = QarZebMendValue(NULL_var, value);
    // No type was asked for, so any mended value fits. RefuseValue has a type and checks against
    // it.
    error.fits = error.own.GetLengthInChar();
    throw error;
}

[[noreturn]] void RefuseValue(const QarIZebType_var& type, const QarUnicodeString& value)
{
    const std::string reason = std::string("this is no value of type ") + type->Name().CastToCharPtr();
    if (type->IsaKindOf(QarParmDictionary::ListType))
        throw UnreadableValue(reason, "; a new list is empty, fill it then");
    const QarUnicodeString own = QarZebMendValue(type, value);
    const bool isMended = own.GetLengthInChar(), fits = isMended && Services::TypeIsCompliant(type, own);
    // Where the mended value still doesn't suit the type, the hint is sought for the mended one,
    // so it is about what remains wrong.
    UnreadableValue error(reason, QarZebFindSlip(type, isMended && !fits ? own : value));
    error.written = value;
    error.own = own;
    error.fits = fits;
    throw error;
}
} // namespace

std::string TellUnknownType(const QarUnicodeString& name)
{
    const QarUnicodeString meant = QarZebFindMeantType(name);
    return ("there is no type " + name +
            (meant.GetLengthInChar() ? "; write: " + meant
                                     : "; usual ones are Real, Integer, Boolean, String, List, Length, Angle, Area, "
                                       "Volume, Mass, Density, Force and Pressure"))
        .CastToCharPtr();
}

// Returns the first place outside back quotes where one of the signs stands: for "=" in `a=b`=3
// that is 5, not 2. A back quote that isn't closed hides all signs behind it, and the result is
// npos.
std::size_t FindSign(View signs, View text)
{
    bool isQuoted = false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '`') isQuoted = !isQuoted;
        if (!isQuoted && signs.find(text[i]) != signs.npos) return i;
    }
    return text.npos;
}

std::size_t EndOfWord(View text) { return std::ranges::find_if(text, QarIsBlank) - text.begin(); }
// The position just behind the bracket that closes the first one: 6 for "(a[1])+2". The text has
// to begin with the bracket, otherwise the result is 1. Kinds of brackets aren't told apart.
// Without an end it is npos.
std::size_t EndOfBracket(View text)
{
    constexpr View opening = u"([{", closing = u")]}";
    int open = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        open += opening.find(text[i]) != View::npos;
        open -= closing.find(text[i]) != View::npos;
        if (!open) return i + 1;
    }
    return View::npos;
}

std::size_t LengthOfWord(View text) { return std::ranges::find_if_not(text, QarIsOfWord) - text.begin(); }

QarUnicodeString Trimmed(View text) { return QarUnicodeString(QarTrimmed(text)); }

std::string InQuotes(const QarUnicodeString& name) { return std::string("\"") + name.CastToCharPtr() + "\""; }

std::string InQuotes(const QarListValQarUnicodeString& names)
{
    constexpr int most = 10;
    std::string all;
    // This list counts from 1. Of twelve names, ten are written, then "and 2 more".
    for (int i = 1; i <= std::min(names.Size(), most); ++i) all += (all.empty() ? "" : ", ") + InQuotes(names[i]);
    return names.Size() > most ? all + " and " + std::to_string(names.Size() - most) + " more" : all;
}

std::string InBrief(const std::vector<QarUnicodeString>& names)
{
    // Needs at least one name: with none, the subtraction would wrap around. Two names are both
    // written; of three, the first "and 2 more".
    const std::size_t others = names.size() - 1;
    const std::string second = others == 1 ? InQuotes(names[1]) : std::to_string(others) + " more";
    return InQuotes(names[0]) + (others ? " and " + second : "");
}

QarUnicodeString InCommand(const QarUnicodeString& name)
{
    // A name that has its back quotes already hides its signs from FindSign, and so isn't quoted
    // twice.
    return FindSign(u"=:,(", name.Units()) == View::npos ? name : "`" + name + "`";
}

QarUnicodeString BeforeProgram(const QarUnicodeString& name)
{
    const bool isPlain = QarIsOfWord(name[0]) && name.Units().find_first_of(u":(`") == View::npos;
    // Back quotes that the name has are removed first, so that there is one pair around the whole.
    return isPlain ? name : "`" + Services::SuppressBackQuote(name) + "`";
}

QarUnicodeString StatementsInOneLine(const QarUnicodeString& script)
{
    const View whole = script.Units();
    const std::size_t equals = FindSign(u"=", whole);
    // Only what stands behind the first "=" is handled as a script; the command and the name
    // before it are no statements. A script of one line has no line ends to replace by statements'
    // rules.
    if (equals == View::npos || QarLastLine(whole) == 1) return QarInOneLine(script);
    try {
        return QarInOneLine(QarUnicodeString(whole.substr(0, equals + 1))) +
               QarScriptInOneLine(QarUnicodeString(whole.substr(equals + 1)));
    } catch (const QarScriptError::ThrowSmartPtr&) {
        return QarReplaceLineEnds(script, ": "); // the command tells what is wrong
    }
}

std::string AsArgument(QarUnicodeString command)
{
    command = command.Units().starts_with(u"script ") ? StatementsInOneLine(command) : QarInOneLine(command);
    // Inside single quotes a shell knows no escapes, so each one closes the quotes, adds an
    // escaped quote and opens them again: don't becomes 'don'\''t'.
    command.ReplaceAll("'", "'\\''");
    return std::string("'") + command.CastToCharPtr() + "'";
}

std::string AsWord(const QarUnicodeString& text)
{
    // Only ASCII signs from this choice go without quotes: parts/x.qar stays as it is, "my
    // part.qar" is quoted because of the blank.
    const auto isPlain = [](char16_t sign) {
        return sign < 0x80 && (QarIsOfName(sign) || View(u"/.-+,").find(sign) != View::npos);
    };
    return std::ranges::all_of(text.Units(), isPlain) ? text.CastToCharPtr() : AsArgument(text);
}

QarUnicodeString ReadCommand(const QarUnicodeString& text)
{
    const QarUnicodeString command = Trimmed(text.Units());
    const View whole = command.Units();
    // Undoes AsArgument for a command that comes with its shell quotes. Without a pair of them,
    // the text is only trimmed.
    if (whole.size() < 2 || !whole.starts_with('\'') || !whole.ends_with('\'')) return command;
    QarUnicodeString inside(whole.substr(1, whole.size() - 2));
    inside.ReplaceAll("'\\''", "'");
    return Trimmed(inside.Units());
}

QarUnicodeString Unquoted(const QarUnicodeString& value)
{
    // Takes off one pair and leaves backslashes inside as they are. Two quotes with nothing
    // between give an empty text, which ReadValue accepts for a String.
    return IsQuoted(value.Units()) ? value.SubString(1, value.GetLengthInChar() - 2) : value;
}

QarUnicodeString ReadName(const QarUnicodeString& text)
{
    // An odd number means that one isn't closed.
    if (std::ranges::count(text.Units(), '`') % 2) throw UnreadableParameter("a back quote is missing");
    const QarUnicodeString name = Services::SuppressBackQuote(Trimmed(text.Units()));
    if (!name.GetLengthInChar()) throw UnreadableParameter("the name is missing");
    return name;
}

Assignment ReadAssignment(const QarUnicodeString& text)
{
    const View whole = text.Units();
    const std::size_t equals = FindSign(u"=", whole);
    // The name is read before "=" is missed: an unclosed back quote hides the "=" from FindSign,
    // and ReadName then tells the true reason.
    const QarUnicodeString name = ReadName(QarUnicodeString(whole.substr(0, equals)));
    if (equals == whole.npos) throw UnreadableParameter("\"=\" is missing");
    return {name, Trimmed(whole.substr(equals + 1))};
}

std::optional<Call> ReadCall(View text)
{
    const QarUnicodeString trimmed = Trimmed(text);
    const View whole = trimmed.Units();
    const std::size_t open = FindSign(u"(", whole);
    // Text without brackets at its end is no call and gives nothing, but "(3)" throws, since
    // ReadName finds no name.
    if (open == whole.npos || !whole.ends_with(u')')) return {};
    return Call{ReadName(QarUnicodeString(whole.substr(0, open))),
                Trimmed(whole.substr(open + 1, whole.size() - open - 2))};
}

Declaration ReadDeclaration(const QarUnicodeString& text)
{
    const View whole = text.Units();
    const std::size_t equals = FindSign(u"=", whole);
    const View left = whole.substr(0, equals);
    // The colon is sought only before "=", so Note=a:b has the value "a:b" and no type.
    const std::size_t colon = FindSign(u":", left);
    Declaration declaration{Trimmed(left.substr(0, colon)), {}, {}};
    if (colon != left.npos) declaration.type = Trimmed(left.substr(colon + 1));
    // A part that isn't written stays without value, unlike one that is empty: "Width" has no
    // value, "Width=" an empty one, which ReadValue judges.
    if (equals != whole.npos) declaration.value = Trimmed(whole.substr(equals + 1));
    return declaration;
}

QarIZebParm_var ReadParameter(const QarUnicodeString& text)
{
    const auto [written, typeName, value] = ReadDeclaration(text);
    const QarUnicodeString name = ReadName(written);
    if (!typeName && !value)
        throw UnreadableParameter("a value or a type is missing, as in Width=20mm or Width:Length");
    // Asked before FindType, which would only call 20mm an unknown type in Width:20mm.
    if (typeName && IsNumber(*typeName)) throw UnreadableParameter("behind \":\" stands a type, behind \"=\" a value");
    // TypeOf gets the name as written, with its back quotes, since its message puts it into a
    // command to type.
    const QarIZebType_var type = typeName ? FindType(*typeName) : TypeOf(*value, written);
    const QarIZebParm_var parameter = Create(type, name);
    if (value) parameter->Valuate(ReadValue(type, *value));
    return parameter;
}

QarIZebParm_var ReadConstant(const QarUnicodeString& text)
{
    const QarIZebType_var type = QarZebTypeOfConstant(text);
    // Null tells the caller that the text is no constant; unlike in ReadParameter, words aren't
    // taken for a String here.
    if (!type) return NULL_var;
    const QarIZebParm_var parameter = Create(type, "");
    parameter->Valuate(ReadValue(type, text));
    return parameter;
}

std::vector<QarUnicodeString> SplitAtCommas(View text)
{
    std::vector<QarUnicodeString> parts;
    char16_t quote = 0; // in which the present character stands
    std::size_t begin = 0;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const char16_t c = text[i];
        // Inside quotes only the same sign ends them, so a back quote in "a`b, c" is an ordinary
        // character, and the comma doesn't split.
        if (quote ? c == quote : c == '`' || c == '"') quote = quote ? 0 : c;
        if (quote || c != ',') continue;
        parts.push_back(Trimmed(text.substr(begin, i - begin)));
        begin = i + 1;
    }
    // The last part has no comma behind it. "a," gives "a" and an empty part, while an empty text
    // gives no parts at all.
    if (!text.empty()) parts.push_back(Trimmed(text.substr(begin)));
    return parts;
}

QarUnicodeString ReadValue(const QarIZebType_var& type, const QarUnicodeString& text)
{
    const QarUnicodeString bare = Unquoted(text);
    if (!bare.GetLengthInChar() && !type->IsaString()) throw UnreadableParameter("the value is missing");
    // The check is made on the value without its quotes, which is also what the caller gets, still
    // as text.
    if (!Services::TypeIsCompliant(type, bare)) RefuseValue(type, bare);
    return bare;
}

QarUnicodeString ShowValue(const QarIZebParm_var& parameter)
{
    if (!parameter->IsSet()) return "<unset>";
    const QarIList_var list = ListIn(parameter);
    // A text appears here without quotes; within a list, ShowItem adds them.
    return list ? ShowList(list) : parameter->Show();
}

QarUnicodeString ShowParameter(const QarIZebParm_var& parameter)
{
    return parameter->Name() + " = " + ShowValue(parameter);
}
