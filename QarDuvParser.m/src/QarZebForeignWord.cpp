#include "QarZebForeignWord.h"

#include "QarBlanks.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarZebFindMeant.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <span>
#include <unicode/uchar.h>

namespace
{
using Text = QarUnicodeString;
using View = std::u16string_view;

struct Row {
    View foreign; // in small letters
    const char* own;
    const char* message = "ForeignWord";
};

// Messages for words without counterpart: rules choose between values, and loops end by their condition.
constexpr const char *Choice = "ChoiceRefused", *Leaving = "LeavingRefused";

// Those that begin alike stand from long to short.
constexpr Row words[] = {
    {u"&&", "and"},        {u"&", "and"},        {u"||", "or"},      {u"|", "or"},     {u"!=", "<>"},
    {u"=>", ">="},         {u"=<", "<="},        {u"!", "not()"},    {u"^", "**"},     {u"√", "sqrt()"},
    {u"π", "PI"},          {u"'", "\""},         {u"%", "mod()"},    {u"//", "/* */"}, {u"elseif", "else if"},
    {u"elsif", "else if"}, {u"elif", "else if"}, {u"?", "", Choice},
};

constexpr Row statements[] = {
    {u"when", "if"},   {u"switch", "if"},       {u"select", "if"},        {u"unless", "if not()"}, {u"#", "/* */"},
    {u"rem", "/* */"}, {u"print", "Message()"}, {u"msgbox", "Message()"}, {u"alert", "Message()"}, {u"do", "{"},
    {u"next", "}"},    {u"end", "}"},           {u"endif", "}"},          {u"wend", "}"},
};

constexpr Row leaving[] = {
    {u"break", "", Leaving},
    {u"exit", "", Leaving},
    {u"continue", "", Leaving},
    {u"return", "", Leaving},
};

constexpr Row declarations[] = {
    {u"var", "let"},    {u"dim", "let"},   {u"const", "let"},  {u"int", "let"},
    {u"double", "let"}, {u"float", "let"}, {u"string", "let"}, {u"bool", "let"},
};

constexpr Row functions[] = {
    {u"pow", "**"},         {u"power", "**"},          {u"cstr", "ToString()"}, {u"log10", "log()"},
    {u"arcsin", "asin()"},  {u"arccos", "acos()"},     {u"arctan", "atan()"},   {u"ceiling", "ceil()"},
    {u"trunc", "int()"},    {u"concat", "+"},          {u"concatenate", "+"},   {u"text", "ToString()"},
    {u"str", "ToString()"}, {u"string", "ToString()"}, {u"iif", "", Choice},
};

// Spreadsheets call them like functions: PI()
constexpr const char* constants[] = {"PI", "true", "false"};

constexpr Row spreadsheetFunctions[] = {
    {u"substitute", "ReplaceSubText()", "ReplacedOnce"},
    {u"radians", "a*1deg", "DegreesKnown"},
    {u"degrees", "a/1deg"},
    {u"upper", "ToUpper()"},
    {u"lower", "ToLower()"},
    {u"left", "a.Extract(0, 3)"},
    {u"mid", "a.Extract(0, 3)"},
    {u"right", "a.Extract(a.Length() - 3, 3)"},
    {u"find", "a.Search()"},
    {u"len", "a.Length()"},
    {u"value", "a.ToReal()"},
    {u"count", "a.Size()"},
    {u"match", "a.IndexOf(b, 1)"},
    {u"average", "a.Sum()/a.Size()"},
    {u"roundup", "ceil()"},
    {u"rounddown", "floor()"},
};

bool IsSame(View text, View word)
{
    const auto isSame = [](char16_t c, char16_t small) { return u_foldCase(c, 0) == static_cast<UChar32>(small); };
    return std::ranges::equal(text, word, isSame);
}

bool BeginsWith(View text, View word)
{
    const bool goesOn = text.size() > word.size() && QarIsOfWord(text[word.size()]) && QarIsOfWord(word.back());
    return !goesOn && IsSame(text.substr(0, word.size()), word);
}

Text InQuotes(const Text& word) { return QarGetNlsString("QarZebErrors", "Word", {word}); }

Text Tell(std::initializer_list<std::span<const Row>> tables, bool (*isMeant)(View, View), View text)
{
    for (const auto& rows : tables)
        for (const auto& [foreign, own, message] : rows)
            if (isMeant(text, foreign))
                return QarGetNlsString("QarZebErrors", message, {own, InQuotes(Text(text.substr(0, foreign.size())))});
    return {};
}

bool IsQuote(View sign)
{
    const char* own = QarZebFindMeantSign(sign);
    return sign == u"'" || (own && View(u"\"") == Text(own).Units());
}

// 'steel' and “steel”
Text TellForeignQuotes(View text)
{
    if (!IsQuote(text.substr(0, 1))) return {};
    for (std::size_t i = 1; i < text.size() && !QarIsLineEnd(text[i]); ++i)
        if (IsQuote(text.substr(i, 1)))
            return QarZebTellInstead(Text(text.substr(0, i + 1)), "\"" + Text(text.substr(1, i - 1)) + "\"");
    return {};
}
} // namespace

Text QarZebTellInstead(const Text& foreign, const Text& own)
{
    if (!own.GetLengthInChar()) return {};
    return QarGetNlsString("QarZebErrors", "ForeignWord", {QarInOneLine(own), InQuotes(QarInOneLine(foreign))});
}

Text QarZebTellForeignWord(View text)
{
    const Text quoted = TellForeignQuotes(text);
    if (quoted.GetLengthInChar()) return quoted;
    const View first = text.substr(0, 1);
    if (const Text exponent = QarZebReadSuperscript(text); exponent.GetLengthInChar())
        return QarZebTellInstead(Text(text.substr(0, exponent.Units().size())), "**" + exponent);
    const char* sign = QarZebFindMeantSign(first);
    return sign ? QarZebTellInstead(Text(first), sign) : Tell({words}, BeginsWith, text);
}
Text QarZebTellForeignStatement(const Text& word)
{
    return Tell({statements, leaving, declarations}, IsSame, word.Units());
}
Text QarZebTellLeaving(const Text& word) { return Tell({leaving}, IsSame, word.Units()); }
Text QarZebTellForeignFunction(const Text& name)
{
    for (const char* constant : constants)
        if (QarZebSpelling(name).IsLike(constant)) return QarZebTellInstead(name + "()", constant);
    return Tell({words, functions, spreadsheetFunctions, statements}, IsSame, name.Units());
}
