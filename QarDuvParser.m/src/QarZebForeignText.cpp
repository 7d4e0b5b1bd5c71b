/*
 * Rewrites templates, format calls, formats with zeros and parts of texts with joined texts and
 * Extract. InsteadOf tries a template at the word first, then the square bracket at or around it.
 * Joined walks through a template and has Shown write each value, which chooses WithDecimals or
 * WithZeros by the format; Formatted fills its arguments into the braces and then uses Joined,
 * too. An empty text means failure and is passed on, so one value that can't be shown gives up the
 * whole template.
 */
#include "QarZebForeignText.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarZebForeignWord.h"
#include "QarZebJoinedText.h"
#include "QarZebMajordome.h"
#include "QarZebPartOfText.h"

#include <algorithm>
#include <cmath>

using Text = QarUnicodeString;
using View = std::u16string_view;

QarZebForeignText::QarZebForeignText(QarZebMajordome& names) : names_(names), words_(names.Text()) {}

QarZebWayOut QarZebForeignText::InsteadOf(std::size_t word) const
{
    const QarZebWayOut whole = InsteadOfTemplate(word);
    return whole ? whole : InsteadOfPart(words_[word].kind == '[' ? word : words_.BracketAround(word));
}

// Templates

// In "{Width:.2f}" and "0.00"
bool QarZebForeignText::HasDecimals(View format)
{
    // A format such as :.0f has no decimals, so the search goes on behind it. Formats made of
    // zeros are found by "0.0".
    for (std::size_t i = 0; (i = format.find(u":.", i)) != View::npos; ++i)
        if (!format.substr(i).starts_with(u":.0")) return true;
    return format.find(u"0.0") != View::npos;
}

// f"M{Size}", $"M{Size}" and `M${Size}`
QarZebWayOut QarZebForeignText::InsteadOfTemplate(std::size_t word) const
{
    // The sign has to touch the quote. With a blank between them, it is a word of its own.
    const bool isLed = (words_.Is(word, u"f") || words_.Is(word, u"$")) && words_[word + 1].kind == STRING &&
                       words_[word + 1].position == words_[word].position + 1;
    const Text written = words_.Text(word + isLed, word + isLed + 1);
    // Back quotes may also stand around names, so only "${" shows that this is a template.
    const bool isQuoted = written[0] == u'`' && written.SearchSubString("${") >= 0;
    if (!isLed && !isQuoted) return {};
    const Text own = Joined(written.Units().substr(1, written.GetLengthInChar() - 2), isQuoted ? u"${" : u"{");
    const std::size_t end = word + 1 + isLed;
    if (!own.GetLengthInChar()) return {};
    QarZebWayOut wayOut = words_.Instead(word, end, words_.Replacing(word, end, own));
    if (HasDecimals(written.Units())) QarZebAddNote(wayOut, "ZerosLeftOut");
    return wayOut;
}

// Writes constant text and values in turn: for M{Size}x it writes M, joins Size and writes x. The
// sign is what opens a value, "{" or "${".
Text QarZebForeignText::Joined(View inside, View sign) const
{
    QarZebJoinedText text;
    const auto write = [&](Text part) {
        part.ReplaceAll("\\\"", "\"");
        text.Write(part);
    };
    for (std::size_t open; (open = inside.find(sign)) != View::npos;) {
        write(Text(inside.substr(0, open)));
        inside.remove_prefix(open + sign.size());
        const std::size_t close = inside.find(u'}');
        // Gives up when a value isn't closed, and for "{{", with which templates write the brace
        // itself.
        if (close == View::npos || inside.starts_with(u'{')) return {};
        const Text shown = Shown(inside.substr(0, close), Text(inside.substr(close + 1)));
        if (!shown.GetLengthInChar()) return {};
        text.Join(shown);
        inside.remove_prefix(close + 1);
    }
    write(Text(inside));
    return text.Own();
}

// The first argument is the text literal with its quotes, the others are the values. "M{}x{}" with
// Size and Length becomes M{Size}x{Length}, which Joined can read.
Text QarZebForeignText::Formatted(const std::vector<Text>& arguments) const
{
    const View written = arguments[0].Units();
    std::u16string inside;
    std::size_t next = 1;
    // Leaves out the quotes at both ends. The closing one also lets the line below look one
    // character ahead.
    for (std::size_t i = 1; i + 1 < written.size(); ++i) {
        inside += written[i];
        if (written[i] != u'{') continue;
        const bool isNumbered = QarIsDigit(written[i + 1]);
        // {0} means the first value, which is arguments[1], hence the 1 added. Its digit is
        // stepped over, so that a format behind it is kept. An empty {} takes the next value in
        // turn.
        const std::size_t place = isNumbered ? written[++i] - u'0' + 1 : next++;
        if (place >= arguments.size()) return {};
        inside += arguments[place].Units();
    }
    return written.starts_with(u'"') ? Joined(inside, u"{") : Text();
}

// Size, perhaps with a format as in Size:04d
Text QarZebForeignText::Shown(View value, const Text& behind) const
{
    // Without a colon, min makes the end of the value from npos, so the format is empty.
    const std::size_t colon = std::min(value.find(u':'), value.size());
    const Text shown(value.substr(0, colon));
    const View format = value.substr(colon);
    if (format.empty() || format == u":d" || format == u":s") return QarZebValueInText(shown, behind, names_);
    const bool hasDecimals =
        format.size() == 4 && format.starts_with(u":.") && QarIsDigit(format[2]) && format[3] == u'f';
    if (hasDecimals) return WithDecimals(shown, format[2] - u'0', behind);
    const bool hasZeros = format.size() == 4 && format.starts_with(u":0") && QarIsDigit(format[2]) && format[3] == u'd';
    if (!hasZeros) return {};
    // Turns :04d into the literal "0000", since WithZeros reads the number of digits from zeros
    // between quotes.
    return WithZeros(shown, "\"" + Text(View(std::u16string(format[2] - u'0', u'0'))) + "\"", behind);
}

// Width with 2 decimals becomes round(Width*100)/100, and with none round(Width). An integer stays
// as it is. Without a known type of number, the result is empty.
Text QarZebForeignText::WithDecimals(const Text& number, int decimals, const Text& behind) const
{
    const QarZebPartOfText part(names_, number);
    if (!part.type || !part.type->IsaReal()) return {};
    // Callers ask for at most 9 decimals, so the factor still fits into an int.
    const Text shown = QarZebValueInText(part.own, behind, names_),
               factor = QarNumberText(static_cast<int>(std::pow(10, decimals)));
    if (part.type->IsaInteger()) return shown;
    return decimals ? "round(" + shown + "*" + factor + ")/" + factor : "round(" + shown + ")";
}

Text QarZebForeignText::WithZeros(const Text& number, const Text& zeros, const Text& behind) const
{
    const View format = zeros.Units().substr(1, zeros.GetLengthInChar() - 2);
    // The decimals include the point: 0.00 has one digit and 3 decimals, so the call below takes 1
    // off. For 0000 there is no point, and max keeps the result at 0.
    const std::size_t digits = std::min(format.find(u'.'), format.size()), decimals = format.size() - digits;
    const bool isMeant = digits > 0 && format.find_first_not_of(u"0.") == View::npos && decimals < 8;
    const Text whole = isMeant ? WithDecimals(number, std::max<int>(decimals, 1) - 1, behind) : Text();
    // Zeros in front are counted by the length of the written number. Decimals would be part of
    // that length, so 000.0 is refused.
    if (!whole.GetLengthInChar() || (decimals && digits > 1)) return {};
    if (digits == 1) return "\"\" + " + whole;
    // For "0000" and 42, the length is 2, so Extract(2, 4) leaves "00" before 42. It asks for more
    // characters than remain, and relies on Extract ending with the text. A number of 4 or more
    // digits gets no zeros.
    return zeros + ".Extract(ToString(" + whole + ").Length(), " + QarNumberText(static_cast<int>(digits)) + ") + " +
           whole;
}

// Parts

static bool IsNumber(const Text& text) { return std::ranges::all_of(text.Units(), QarIsDigit); }

// Calculates where both are plain numbers, so 5 and 2 give 3. Otherwise the difference is written
// as an expression.
static Text Minus(const Text& a, const Text& b)
{
    int from = 0, taken = 0;
    if (b == "0") return a;
    const bool areNumbers = IsNumber(a) && IsNumber(b) && a.ConvertToNum("%d", from) && b.ConvertToNum("%d", taken);
    return areNumbers ? QarNumberText(from - taken) : a + " - " + QarZebBesideText(b);
}

// For PartNo, [2:5] gives Extract(2, 3), [-4:] gives Extract(PartNo.Length() - 4, 4), and [-4:-1]
// takes 3 characters from the same place.
Text QarZebPartBetween(const Text& text, const Text& begin, const Text& end)
{
    const auto fromEnd = [](const Text& place) { // 4 for -4
        const Text number = place.SubString(1, -1);
        return place[0] == u'-' && IsNumber(number) ? number : Text();
    };
    const Text length = text + ".Length()", beginFromEnd = fromEnd(begin), endFromEnd = fromEnd(end);
    // Without an end, the count stays the whole length. For [2:] that is more than remains, so
    // Extract has to end with the text.
    Text first = begin.GetLengthInChar() ? begin : Text("0"), count = length;
    if (beginFromEnd.GetLengthInChar()) {
        const bool isEnd = !end.GetLengthInChar();
        if (!isEnd && !endFromEnd.GetLengthInChar()) return {}; // from the end up to a place from the beginning
        first = length + " - " + beginFromEnd;
        count = isEnd ? beginFromEnd : Minus(beginFromEnd, endFromEnd);
    } else if (endFromEnd.GetLengthInChar()) {
        // For [2:-1], the count is PartNo.Length() - 1 - 2.
        count = Minus(length + " - " + endFromEnd, first);
    } else if (end.GetLengthInChar()) {
        count = Minus(end, first);
    }
    return text + ".Extract(" + first + ", " + count + ")";
}

// PartNo[-4:] and PartNo[0]
QarZebWayOut QarZebForeignText::InsteadOfPart(std::size_t bracket) const
{
    const bool isBehindValue = words_[bracket - 1].kind == LIST_NAME || words_.EndsOperand(bracket - 1);
    if (words_[bracket].kind != '[' || !isBehindValue) return {};
    const std::size_t begin = words_.BeginOfOperand(bracket), close = words_.EndOfContent(bracket);
    // Only colons of this bracket count, as inner brackets are stepped over. Two of them, as in
    // [::2], are refused below, like an empty bracket.
    std::vector<std::size_t> colons;
    for (std::size_t i = bracket + 1; i < close; i = words_.EndOfBracket(i))
        if (words_[i].kind == ':') colons.push_back(i);
    const QarZebPartOfText text(names_, words_.Text(begin, bracket));
    if (colons.size() > 1 || close == bracket + 1 || !text.IsText()) return {};
    // The minus of the place becomes the sign of the difference: PartNo[-1] is
    // PartNo.Extract(PartNo.Length() -1, 1).
    const Text place = words_.Text(bracket + 1, colons.empty() ? close : colons[0]),
               from = place[0] == u'-' ? text.own + ".Length() " + place : place;
    const Text own = colons.empty() ? text.own + ".Extract(" + from + ", 1)"
                                    : QarZebPartBetween(text.own, place, words_.Text(colons[0] + 1, close));
    return own.GetLengthInChar() ? words_.Instead(begin, close + 1, own) : QarZebWayOut();
}
