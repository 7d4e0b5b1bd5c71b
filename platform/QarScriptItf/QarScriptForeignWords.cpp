/*
 * Looks up single words and signs that come from other languages and tells what to write in their
 * place. One table gives a direct replacement, the other two give the key of a longer message.
 * RefuseForeign throws for whatever it finds and returns for all other names, while IsForeign and
 * WhyUnset only answer a question and throw nothing themselves.
 */
#include "QarScriptError.h"
#include "QarScriptMistake.h"
#include "QarZebFindMeant.h"

#include <algorithm>

// Single words of other dialects and languages.
namespace
{
using Text = QarUnicodeString;

// The second text is only shown in a message and never run, so it may be a pattern such as `x ^ y`
// or hold a remark.
struct ForeignWord {
    std::u16string_view foreign; // in small letters
    const char* own;             // what to write instead; null when there is nothing like it
};
// Some replacements are worked out. `-Int(-x)` rounds up, since Int rounds down: 2.1 gives
// -Int(-2.1) = -(-3) = 3. The arcsine divides by 1 + Sqr(1 - x * x), which is still 1 at x = 1,
// where 2 * Atn(1) is rightly half of Pi. `Choose` counts from 1 and the array from 0, hence `i -
// 1`.
constexpr ForeignWord foreignWords[] = {
    {u"==", "="},
    {u"!=", "<>"},
    {u"&&", "And"},
    {u"||", "Or"},
    {u"|", "Or"},
    {u"!", "Not"},
    {u"%", "Mod"},
    {u"**", "^"},
    {u"//", "'"},
    {u"+=", "x = x + 1"},
    {u"-=", "x = x - 1"},
    {u"++", "x = x + 1"},
    {u"andalso", "And"},
    {u"orelse", "Or"},
    {u"isnot", "Not a Is b"},

    {u"elif", "ElseIf"},
    {u"elsif", "ElseIf"},
    {u"endif", "End If"},
    {u"foreach", "For Each"},
    {u"break", "Exit For"},
    {u"continue", nullptr},
    {u"class", nullptr},
    {u"property", nullptr},
    {u"declare", nullptr},
    {u"try", "On Error Resume Next"},
    {u"catch", "If Err <> 0 Then"},

    {u"print", "MsgBox"},
    {u"debug", "MsgBox"},
    {u"debug.print", "MsgBox"},
    {u"wscript.echo", "MsgBox"},
    {u"console.writeline", "MsgBox"},

    {u"application", "Qaros"},
    {u"activedocument", "Qaros.CurrentDocument"},
    {u"thisdocument", "Qaros.CurrentDocument"},

    {u"defint", "Dim n As Integer"},
    {u"deflng", "Dim n As Long"},
    {u"defsng", "Dim x As Single"},
    {u"defdbl", "Dim x As Double"},
    {u"defstr", "Dim s As String"},

    {u"sqrt", "Sqr"},
    {u"ln", "Log"},
    {u"log10", "Log(x) / Log(10)"},
    {u"pow", "x ^ y"},
    {u"power", "x ^ y"},
    {u"floor", "Int"},
    {u"ceil", "-Int(-x)"},
    {u"ceiling", "-Int(-x)"},
    {u"trunc", "Fix"},
    {u"sign", "Sgn"},
    {u"atan", "Atn"},
    {u"arctan", "Atn"},
    {u"asin", "2 * Atn(x / (1 + Sqr(1 - x * x)))"},
    {u"arcsin", "2 * Atn(x / (1 + Sqr(1 - x * x)))"},
    {u"acos", "Pi / 2 - 2 * Atn(x / (1 + Sqr(1 - x * x)))"},
    {u"arccos", "Pi / 2 - 2 * Atn(x / (1 + Sqr(1 - x * x)))"},
    {u"min", "IIf(a < b, a, b)"},
    {u"max", "IIf(a > b, a, b)"},
    {u"pi", "Pi, without brackets"},
    {u"cdec", "CDbl"},
    {u"ccur", "CDbl"},
    {u"cbyte", "CInt"},
    {u"strlen", "Len"},
    {u"upper", "UCase"},
    {u"toupper", "UCase"},
    {u"lower", "LCase"},
    {u"tolower", "LCase"},
    {u"ismissing", "IsEmpty"},
    {u"formatpercent", "Format(x, \"0.00%\")"},
    {u"choose", "Array(a, b)(i - 1)"},
    {u"switch", "IIf(a, b, IIf(c, d, e))"},
};

// Those that need more words, by the keys of their messages.
struct ToldWord {
    std::u16string_view foreign;
    const char* key;
};
// Their messages get nothing but the word itself, so any advice must be in the text of the key.
constexpr ToldWord toldWords[] = {
    {u"new", "NoNewObjects"},
    {u"createobject", "NoNewObjects"},
    {u"getobject", "NoNewObjects"},
    {u"open", "NoFiles"},
    {u"type", "NoType"},
    {u"like", "NoLike"},
    {u"inputbox", "AsArgument"},
    {u"goto", "NoJump"},
    {u"gosub", "NoJump"},
    {u"doevents", "NotNeeded"},
    {u"beep", "NotNeeded"},
    {u"stop", "NotNeeded"},
    {u"math", "NotNeeded"},
    {u"vba", "NotNeeded"},
};

// Functions without arguments, which pass for variables.
constexpr ToldWord toldValues[] = {
    {u"date", "AsArgument"}, {u"now", "AsArgument"},   {u"time", "AsArgument"},
    {u"timer", "NoTimer"},   {u"freefile", "NoFiles"},
};

// Takes the name as a copy to turn it into small letters, so `AndAlso` finds `andalso`. The
// entries are not converted: one with a capital letter would never be found. The result points
// into the table, or is null.
template <class Table>
auto Find(const Table& table, Text name)
{
    name.ToLower();
    const auto* found = std::ranges::find_if(table, [&](const auto& word) { return word.foreign == name.Units(); });
    return found == std::end(table) ? nullptr : found;
}
} // namespace

// Asks only the table of replacements, so `CreateObject` is not foreign here although
// RefuseForeign refuses it.
bool QarScriptMistake::IsForeign(const Text& name) { return Find(foreignWords, name); }

// For a name that is read but never set: gives the key of a better message if it is a function
// elsewhere, such as `Now`, and null otherwise.
const char* QarScriptMistake::WhyUnset(const Text& name)
{
    const ToldWord* value = Find(toldValues, name);
    return value ? value->key : nullptr;
}

void QarScriptMistake::RefuseForeign(const Text& name, int line)
{
    // Signs go first, so what is found here hides an entry of the tables.
    if (const char* sign = QarZebFindMeantSign(name.Units())) QarScriptError::Fail("ForeignWord", {name, sign}, line);
    if (const ForeignWord* word = Find(foreignWords, name)) {
        if (word->own) QarScriptError::Fail("ForeignWord", {name, word->own}, line);
        QarScriptError::Fail("NoSuchWord", {name}, line);
    }
    // No word is in both tables, so their order doesn't matter.
    for (const ToldWord* word : {Find(toldWords, name), Find(toldValues, name)})
        if (word) QarScriptError::Fail(word->key, {name}, line);
}
