/*
 * Turns tests for membership, comprehensions and arrow methods of other languages into own
 * expressions. InsteadOf tries the word itself as an "in", then goes outwards through the brackets
 * around it and hands each to the arrow or the generator reader; the first result wins. Both
 * readers fill a QarZebQuery with function, told value, items and condition, which then writes the
 * replacement. Items takes the names and lists of a loop apart, for generators and for
 * InsteadOfPairs alike. An empty result means that the text wasn't recognised.
 */
#include "QarZebForeignQuery.h"

#include "ExpressionGrammar.h"
#include "QarZebForeignWord.h"
#include "QarZebMajordome.h"
#include "QarZebPartOfText.h"
#include "QarZebStatementAround.h"

#include <algorithm>

using Text = QarUnicodeString;
using View = std::u16string_view;

QarZebForeignQuery::QarZebForeignQuery(QarZebMajordome& names) : names_(names), words_(names.Text()) {}

QarZebWayOut QarZebForeignQuery::InsteadOf(std::size_t word) const
{
    if (const QarZebWayOut membership = InsteadOfMembership(word)) return membership;
    // Goes from the innermost bracket outwards, and ends at the first one that is neither round
    // nor square.
    for (std::size_t i = words_.BracketAround(word); words_.IsOfKind(i, {'(', '['}); i = words_.BracketAround(i)) {
        // In every(w => w > 3mm), the item is the first word behind the bracket and the arrow the
        // second.
        const bool isArrow = words_[i + 2].kind == IMPLY;
        if (const QarZebWayOut loop = isArrow ? InsteadOfArrow(i) : InsteadOfGenerator(i)) return loop;
    }
    return {};
}

// Thread in ["M6", "M8"], perhaps with "not" before it
QarZebWayOut QarZebForeignQuery::InsteadOfMembership(std::size_t in) const
{
    const bool isNot = words_.Is(in - 1, u"not"), isBracket = words_.IsOfKind(in + 1, {'(', '[', LBRACE});
    // isNot counts as 1, so the sought value ends before "not" if there is one, and before "in"
    // otherwise.
    const std::size_t behind = in - isNot, list = in + 1;
    const bool isBetween = words_.EndsOperand(behind - 1) && (isBracket || words_.BeginsOperand(list));
    if (!words_.Is(in, u"in") || !isBetween) return {};
    const std::size_t begin = words_.BeginOfValue(behind, QarZebBinding::Sum),
                      end = isBracket ? words_.EndOfBracket(list) : words_.EndOfValue(list, QarZebBinding::Sum);
    // The "in" of a loop isn't a test. Its "for" may stand right before the name, one word further
    // away as in "for let w in", or before the bracket around the whole.
    for (const std::size_t before : {begin - 1, begin - 2, words_.BracketAround(in) - 1}) // for (let w in Walls)
        if (words_.Is(before, u"for") || words_.Is(before, u"foreach") || words_.Is(before, u"each")) return {};
    const Text inside = isBracket ? words_.Text(list + 1, end - 1) : words_.Text(list, end);
    // Several items in a bracket need List() around them, but (Walls) with a list inside is
    // already one.
    const bool isRow = isBracket && !QarZebPartOfText(names_, inside).IsList();
    const Text given = isRow ? "List(" + inside + ")" : inside, sought = words_.Text(begin, behind),
               place = QarZebListText(names_, given).PlaceOf(sought);
    Text own = place + (isNot ? " == 0" : " > 0");
    // Without a place in a list, the right side may be a text: "M" in PartNo becomes
    // PartNo.Search("M") >= 0. The limits differ because places in lists count from 1, so that 0
    // means not found there, while 0 is the first place in a text.
    if (!place.GetLengthInChar()) {
        const QarZebPartOfText text(names_, given);
        if (!text.IsText()) return {};
        own = text.own + ".Search(" + sought + ")" + (isNot ? " < 0" : " >= 0");
    }
    return words_.Instead(begin, end, words_.Replacing(begin, end, own));
}

// Loops

// for n, m in zip(Counts, Masses), between these words. Empty for anything else.
std::vector<QarZebQuery::Item> QarZebForeignQuery::Items(std::size_t begin, std::size_t end) const
{
    std::vector<Text> names;
    // begin stands on the "for", so the names start one word behind it.
    std::size_t in = begin + 1;
    for (; in < end && !words_.Is(in, u"in"); ++in)
        if (words_[in].kind != ',') names.push_back(words_.Text(in, in + 1));
    const std::size_t list = in + 1;
    // The zip has to fill everything up to the end. With more words behind its bracket, the text
    // is taken as one single list.
    const bool isZip = words_.Is(list, u"zip") && words_.EndOfBracket(list + 1) == end;
    const std::vector<Text> lists = isZip ? words_.Arguments(list + 1) : std::vector{words_.Text(list, end)};
    std::vector<QarZebQuery::Item> items;
    // Each name needs a list of its own: two names with one list give nothing, and neither does a
    // text without "in".
    if (in < end && names.size() == lists.size())
        for (std::size_t i = 0; i < names.size(); ++i) items.push_back({names[i], lists[i]});
    return items;
}

// Replaces the loop by one that counts a place from 1 and reads all lists there. If i is free, the
// example becomes: let i = 1 for i while i <= Counts.Size() { ... }, with the body written by
// QarZebQuery::AtPlace.
QarZebWayOut QarZebForeignQuery::InsteadOfPairs(std::size_t loop, std::size_t end) const
{
    std::size_t colon = loop;
    while (colon < end && words_[colon].kind != ':') ++colon;
    const std::size_t body = colon + 1;
    const std::vector<QarZebQuery::Item> items = Items(loop, colon);
    std::vector<QarZebListText> lists;
    for (const auto& [name, list] : items) {
        lists.emplace_back(names_, list);
        for (std::size_t i = body; i < end; ++i) {
            // A name stands for an item at a place of its list, so a body that gives it a new
            // value can't be written that way. In n += 3, the sign is one word behind the name and
            // the "=" two.
            const bool isChange = words_.IsOfKind(i + 1, {'+', '-', '*', '/'}) && words_[i + 2].kind == '=', // n += 3
                isSet = isChange || words_[i].kind == ASSIGNED_NAME;
            if (!lists.back() || (isSet && words_.Text(i, i + 1) == name)) return {};
        }
    }
    if (lists.empty() || body >= end) return {};
    const Text i = QarZebFreeName("i", words_, names_);
    return words_.Instead(loop, end,
                          "let " + i + " = 1 for " + i + " while " + i + " <= " + lists[0].Own() + ".Size() { " +
                              QarZebQuery::AtPlace(i, items, lists, words_.Text(body, end)) + " }");
}

// max(w for w in Walls if w < 3mm), with any function
QarZebWayOut QarZebForeignQuery::InsteadOfGenerator(std::size_t bracket) const
{
    const std::size_t content = bracket + 1, end = words_.EndOfContent(bracket), function = bracket - 1;
    // A loop of 0 means that no "for" was found yet. Without an "if", the condition stays at the
    // end, so that the lists reach up to the closing bracket.
    std::size_t loop = 0, condition = end;
    // EndOfBracket steps over inner brackets as a whole, so a comma, "for" or "if" in there isn't
    // counted here. A second "for", or a comma before the first one, as in max(0, w for w in
    // Walls), gives up.
    for (std::size_t i = content; i < end; i = words_.EndOfBracket(i)) {
        const bool isFor = words_[i].kind == FOR;
        if ((isFor && loop) || (words_[i].kind == ',' && !loop)) return {};
        if (isFor) loop = i;
        if (loop && words_[i].kind == IF) condition = i;
    }
    const std::vector<QarZebQuery::Item> items = loop ? Items(loop, condition) : std::vector<QarZebQuery::Item>();
    // The content reaches the end of the text when the bracket isn't closed.
    if (items.empty() || end == words_.End()) return {};
    QarZebQuery query{"list", words_.Text(content, loop), items, words_.Text(condition + 1, end)};
    const std::size_t behind = end + 1;
    if (words_[bracket].kind == '[') {
        // [w for w in Walls if w < 3mm][0] asks for the first match, which is the query "next".
        // The three words of [0] are replaced with the rest.
        const bool isFirst = words_.Text(behind, behind + 3) == "[0]";
        if (words_[behind].kind == '[' && !isFirst) return {}; // other places count from 0, too
        if (isFirst) query.function = "next";
        return query.Instead(names_, words_, bracket, behind + (isFirst ? 3 : 0));
    }
    if (words_[function].kind != FUNCTION_NAME) return {};
    // A module before the function goes as well, with the point behind it: two more words at the
    // beginning.
    const bool isOfModule =
        words_[function - 1].kind == MEMBER && QarZebIsModule(words_.Text(function - 2, function - 1));
    query.function = words_.Text(function, bracket);
    return query.Instead(names_, words_, function - (isOfModule ? 2 : 0), behind);
}

// Walls.every(w => w > 3mm)
QarZebWayOut QarZebForeignQuery::InsteadOfArrow(std::size_t bracket) const
{
    // With isCondition, the right side of the arrow selects items and the item itself is told;
    // otherwise the right side is told for each item. So Walls.filter(w => w > 3mm) is asked as [w
    // for w in Walls if w > 3mm], and Walls.map(w => 2*w) as [2*w for w in Walls].
    constexpr struct {
        View foreign;
        const char* function;
        bool isCondition;
    } methods[] = {{u"every", "all", false},
                   {u"some", "any", false},
                   {u"map", "list", false},
                   {u"filter", "list", true},
                   {u"find", "next", true}};
    const std::size_t function = bracket - 1, begin = words_.BeginOfOperand(bracket), item = bracket + 1;
    const auto* method =
        std::ranges::find_if(methods, [&](const auto& row) { return words_.Is(function, row.foreign); });
    if (words_[function - 1].kind != MEMBER || method == std::end(methods)) return {};
    // The item is one word and the arrow the next, as InsteadOf has checked, so the right side
    // begins two words behind the item.
    const Text name = words_.Text(item, item + 1), told = words_.Text(item + 2, words_.EndOfContent(bracket));
    const QarZebQuery query{method->function,
                            method->isCondition ? name : told,
                            {{name, words_.Text(begin, function - 1)}},
                            method->isCondition ? told : Text()};
    return query.Instead(names_, words_, begin, words_.EndOfBracket(bracket));
}
