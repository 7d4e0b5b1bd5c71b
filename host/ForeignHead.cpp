/*
 * Takes apart a function as other languages write it. Read cuts the text from front to back:
 * leading keywords, the name, an assignment sign before a function value, the bracketed arguments,
 * a result type, the sign before the body, and at last what encloses the body. Each step works on
 * a view that it shortens, so the order matters, and the views hold only as long as the text that
 * was passed in. ReadArgument serves single arguments, also for callers that have no head.
 */
#include "ForeignHead.h"

#include "ParameterText.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarNameForms.h"
#include "QarParmDictionary.h"
#include "QarZebFindMeant.h"

#include <algorithm>
#include <span>

namespace
{
using View = std::u16string_view;

// In small letters
constexpr View beforeName[] = {u"def",       u"function", u"func",   u"fn",      u"fun",    u"sub",
                               u"procedure", u"void",     u"public", u"private", u"static", u"lambda"};
constexpr View beforeArgument[] = {u"const", u"final", u"in",   u"out", u"inout",    u"ref", u"byval",
                                   u"byref", u"var",   u"auto", u"let", u"optional", u"dim"};

bool IsWord(View text, View word) { return std::ranges::equal(text, word, {}, QarSmallLetter); }

// Whether the text begins with one of the words and goes on behind it. The word is then taken off.
bool TakeWord(View& text, std::span<const View> words)
{
    const std::size_t length = LengthOfWord(text);
    // A word that is the whole text stays, so an argument that is just called "in" keeps its name,
    // while "in by" becomes "by".
    const bool isAmong = length < text.size() &&
                         std::ranges::any_of(words, [&](View word) { return IsWord(text.substr(0, length), word); });
    if (isAmong) text = QarTrimmed(text.substr(length));
    return isAmong;
}

void TakeWords(View& text, std::span<const View> words)
{
    while (TakeWord(text, words)) continue;
}

bool TakeSign(View& text, std::initializer_list<View> signs)
{
    // The first sign that fits wins, so a longer sign must stand before a shorter one that it
    // begins with: ":=" before ":".
    const auto* sign = std::ranges::find_if(signs, [&](View each) { return text.starts_with(each); });
    if (sign == signs.end()) return false;
    text = QarTrimmed(text.substr(sign->size()));
    return true;
}

// Arguments

QarUnicodeString MeantType(View word)
{
    const QarUnicodeString name(word);
    return QarParmDictionary::FindType(name) ? name : QarZebFindMeantType(name);
}

ForeignHead::Argument Typed(View name, View type)
{
    TakeWords(name, beforeArgument);
    // Only the first word of the type counts; what follows it, such as the brackets of "float[]",
    // is dropped.
    return {ReadName(QarUnicodeString(name)), MeantType(type.substr(0, LengthOfWord(type)))};
}

std::vector<ForeignHead::Argument> ReadArguments(View text)
{
    std::vector<ForeignHead::Argument> arguments;
    while (!text.empty()) {
        const std::size_t end = std::min(FindSign(u",;", text), text.size());
        arguments.push_back(ForeignHead::ReadArgument(text.substr(0, end)));
        // Steps over the separator, but not past the end. "a, b" gives two arguments, and "a,"
        // only one, since nothing is left behind the comma.
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return arguments;
}

// Bodies

// Behind the arguments: "-> None: …", ": void { … }" and "As Double …"
View WithoutTypeOfResult(View text)
{
    constexpr struct {
        View before, behind;
    } forms[] = {{u"->", u":"}, {u":", u"{"}, {u"As ", u""}};
    // A form counts only if its second sign follows the type. "-> None: x" leaves ": x", whereas
    // "-> 2*by" stays whole, because there the arrow leads to the body. Read takes off the sign
    // that is left in either case.
    for (const auto& [before, behind] : forms) {
        if (!text.starts_with(before)) continue;
        const View type = QarTrimmed(text.substr(before.size())), rest = QarTrimmed(type.substr(LengthOfWord(type)));
        if (rest.starts_with(behind)) return rest;
    }
    return text;
}

View WithoutEnd(View body)
{
    constexpr View ends[] = {u"end sub", u"end function"};
    for (const View end : ends)
        if (body.size() >= end.size() && IsWord(body.substr(body.size() - end.size()), end))
            return QarTrimmed(body.substr(0, body.size() - end.size()));
    return body;
}

View Unwrapped(View body)
{
    body = WithoutEnd(body);
    while (body.ends_with(u';') || body.ends_with(u':')) body = QarTrimmed(body.substr(0, body.size() - 1));
    // The first brace must close at the very end, or "{a} {b}" would lose braces that don't belong
    // together. "{ by = 1mm; };" first loses its last ";", then its braces, and the call on the
    // inner text takes the other ";".
    const bool isBlock = body.starts_with(u'{') && EndOfBracket(body) == body.size();
    return isBlock ? Unwrapped(QarTrimmed(body.substr(1, body.size() - 2))) : body;
}

// The arguments and body of "= function(by) { … }" and "= (by) => …". Else the text itself.
View WithoutAssignment(View text)
{
    View value = text;
    if (!TakeSign(value, {u"="})) return text;
    const bool isNamed = TakeWord(value, beforeName);
    // In "= (by) => 2*by" an arrow follows the bracket, so the text goes on from "(by)". In "= (a
    // + b)*2" the bracket is part of a value, and without a keyword before it the text is given
    // back with its "=".
    const std::size_t end = value.starts_with(u'(') ? EndOfBracket(value) : View::npos;
    const bool isFunction = end != View::npos && (isNamed || QarTrimmed(value.substr(end)).starts_with(u"=>"));
    return isFunction ? value : text;
}
} // namespace

ForeignHead::Argument ForeignHead::ReadArgument(View text)
{
    text = QarTrimmed(text.substr(0, FindSign(u"=", text))); // no argument has a usual value here
    if (const std::size_t colon = FindSign(u":", text); colon != text.npos) {
        View type = QarTrimmed(text.substr(colon + 1));
        // Steps over a first word that is marked with "#", so that the type is read from the word
        // behind it.
        if (type.starts_with(u'#')) type = QarTrimmed(type.substr(EndOfWord(type)));
        return Typed(text.substr(0, colon), type);
    }
    TakeWords(text, beforeArgument);
    // Blanks, "&" and "*" may stand between type and name: in "Length& by" the first word ends at
    // 6 and the second begins at 8. If the first word is no type, the whole text is taken as a
    // name of several words.
    const std::size_t first = LengthOfWord(text), second = std::min(text.find_first_not_of(u" &*", first), text.size());
    if (!first || second == text.size()) return Typed(text, {});
    View behind = text.substr(second);
    constexpr View as[] = {u"as"};
    if (TakeWord(behind, as)) return Typed(text.substr(0, first), behind);
    const bool beginsWithType = MeantType(text.substr(0, first)).GetLengthInChar();
    return beginsWithType ? Typed(behind, text.substr(0, first)) : Typed(text, {});
}

std::optional<ForeignHead> ForeignHead::Read(const QarUnicodeString& text)
{
    View rest = QarTrimmed(text.Units());
    TakeWords(rest, beforeName);
    const std::size_t endOfName = std::min(FindSign(u"(={:", rest), rest.size());
    ForeignHead head;
    head.name = Trimmed(rest.substr(0, endOfName));
    rest = WithoutAssignment(rest.substr(endOfName));
    head.hasBracket = rest.starts_with(u'(');
    if (head.hasBracket) {
        const std::size_t end = EndOfBracket(rest);
        if (end == rest.npos) return {};
        // The end lies behind the closing bracket: for "(by)" it is 4, and two characters from 1
        // on are "by".
        head.arguments = ReadArguments(QarTrimmed(rest.substr(1, end - 2)));
        rest = WithoutTypeOfResult(QarTrimmed(rest.substr(end)));
    }
    TakeSign(rest, {u":=", u"=>", u"->", u"=", u":"});
    head.body = QarUnicodeString(Unwrapped(rest));
    if (!head.name.GetLengthInChar() || !head.body.GetLengthInChar()) return {};
    head.name = ReadName(head.name);
    return head;
}
