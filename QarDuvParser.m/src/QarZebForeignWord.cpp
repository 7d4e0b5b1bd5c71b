#include "QarZebForeignWord.h"

#include "QarBlanks.h"
#include "QarMsgCatalog.h"
#include "QarNameForms.h"
#include "QarZebFindMeant.h"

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
    const char* message = nullptr; // for a word without counterpart
};

// Rules choose between values, and loops end by their condition.
constexpr const char *Choice = "ChoiceRefused", *Leaving = "LeavingRefused";

// Those that begin alike stand from long to short.
constexpr Row words[] = {
    {u"&&", "and"},        {u"&", "and"},        {u"||", "or"},       {u"|", "or"},      {u"!==", "<>"},
    {u"!=", "<>"},         {u"===", "=="},       {u"=>", ">="},       {u"=<", "<="},     {u"^", "**"},
    {u"π", "PI"},          {u"m_pi", "PI"},      {u"'", "\""},        {u"//", "/* */"},  {u"elseif", "else if"},
    {u"elsif", "else if"}, {u"elif", "else if"}, {u"andalso", "and"}, {u"orelse", "or"}, {u"?", "", Choice},
    {u"iif", "", Choice},
};

// Where a whole statement with them can't be understood.
constexpr Row braces[] = {
    {u"do", "{"}, {u"next", "}"}, {u"end", "}"}, {u"endif", "}"}, {u"wend", "}"},
};

constexpr Row leaving[] = {
    {u"break", "", Leaving},
    {u"exit", "", Leaving},
    {u"continue", "", Leaving},
    {u"return", "", Leaving},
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

// 2 and n for 2&&n: the words beside it belong to what is told.
QarZebWayOut WithBlanks(View text, int place, int length, Text own)
{
    const bool isWord = QarIsOfWord(own[0]) && !QarIsOfWord(text[place]);
    int begin = place, end = place + length;
    while (isWord && begin > 0 && QarIsOfWord(text[begin - 1])) --begin;
    while (isWord && end < static_cast<int>(text.size()) && QarIsOfWord(text[end])) ++end;
    if (begin < place) own = Text(text.substr(begin, place - begin)) + " " + own;
    if (end > place + length) own += " " + Text(text.substr(place + length, end - place - length));
    return QarZebWriteInstead(text, begin, end - begin, own);
}

QarZebWayOut Find(std::initializer_list<std::span<const Row>> tables, bool (*isMeant)(View, View), View text,
                  std::size_t place, std::size_t length)
{
    for (const auto& rows : tables)
        for (const auto& [foreign, own, message] : rows) {
            if (!isMeant(text.substr(place, length), foreign)) continue;
            const int size = static_cast<int>(foreign.size());
            if (!message) return WithBlanks(text, static_cast<int>(place), size, own);
            return QarGetNlsString("QarZebErrors", message, {"", InQuotes(Text(text.substr(place, size)))});
        }
    return {};
}

bool IsQuote(View sign)
{
    const char* own = QarZebFindMeantSign(sign);
    return sign == u"'" || (own && View(u"\"") == Text(own).Units());
}

// 'steel' and “steel”
QarZebWayOut InsteadOfQuotes(View text, std::size_t place)
{
    if (!IsQuote(text.substr(place, 1))) return {};
    for (std::size_t end = place + 1; end < text.size() && !QarIsLineEnd(text[end]); ++end) {
        if (!IsQuote(text.substr(end, 1))) continue;
        Text inside(text.substr(place + 1, end - place - 1));
        inside.ReplaceAll("\"", "\\\"");
        const Text own = "\"" + inside + "\"";
        return QarZebWriteInstead(text, static_cast<int>(place), static_cast<int>(end + 1 - place), own);
    }
    return {};
}

constexpr View modules[] = {u"math", u"np", u"numpy", u"statistics", u"worksheetfunction", u"std::numbers", u"std"};

// math.pi and std::sqrt
QarZebWayOut InsteadOfMember(View text, std::size_t place)
{
    for (const View module : modules) {
        const std::size_t sign = place + module.size();
        if (!IsSame(text.substr(place, module.size()), module)) continue;
        const std::size_t first = text.find_first_not_of(u".:", sign);
        if (first == sign || first == View::npos) continue;
        std::size_t end = first;
        while (end < text.size() && QarIsOfWord(text[end])) ++end;
        const View member = text.substr(first, end - first);
        constexpr struct {
            View foreign;
            const char* own;
        } members[] = {{u"pi", "PI"}, {u"e", "exp(1)"}, {u"log", "ln"}};
        const auto* known = std::ranges::find_if(members, [&](const auto& row) { return IsSame(member, row.foreign); });
        return QarZebWriteInstead(text, static_cast<int>(place), static_cast<int>(end - place),
                                  known == std::end(members) ? Text(member) : known->own);
    }
    return {};
}
} // namespace

bool QarZebIsModule(const Text& name)
{
    return std::ranges::any_of(modules, [&](View module) { return IsSame(name.Units(), module); });
}

Text QarZebTellInstead(const Text& foreign, const Text& own)
{
    if (!own.GetLengthInChar()) return {};
    return QarGetNlsString("QarZebErrors", "ForeignWord", {QarInOneLine(own), InQuotes(QarInOneLine(foreign))});
}

void QarZebAddNote(QarZebWayOut& wayOut, const char* note)
{
    wayOut.note = QarGetNlsString("QarZebErrors", note);
    wayOut.message += ". " + wayOut.note;
}

QarZebWayOut QarZebWriteInstead(View text, int position, int length, const Text& own)
{
    return {QarZebTellInstead(Text(text.substr(position, length)), own), {{position, length, own}}};
}

QarZebWayOut QarZebInsteadOfWord(View text, std::size_t place)
{
    if (const QarZebWayOut quoted = InsteadOfQuotes(text, place)) return quoted;
    if (const QarZebWayOut member = InsteadOfMember(text, place)) return member;
    const auto write = [&](std::size_t length, const Text& own) {
        return QarZebWriteInstead(text, static_cast<int>(place), static_cast<int>(length), own);
    };
    const Text exponent = QarZebReadSuperscript(text.substr(place));
    if (exponent.GetLengthInChar()) return write(exponent.Units().size(), "**" + exponent);
    const char* sign = QarZebFindMeantSign(text.substr(place, 1));
    return sign ? write(1, sign) : Find({words}, BeginsWith, text, place, View::npos);
}
QarZebWayOut QarZebInsteadOfStatement(View text, const QarZebWord& word)
{
    return Find({braces, leaving}, IsSame, text, word.position, word.length);
}
QarZebWayOut QarZebInsteadOfLeaving(View text, const QarZebWord& word)
{
    return Find({leaving}, IsSame, text, word.position, word.length);
}
