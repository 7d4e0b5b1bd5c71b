/*
 * Replaces comparisons in words by signs. QarZebInsteadOfSpoken first checks that the place can
 * hold a comparison, then skips a lead such as "is" or "must be" and a negation. What follows is
 * tried as a range, as "in", as a phrase of the table and at last as plain equality. The result is
 * empty where none of them fits.
 */
#include "QarZebSpokenComparison.h"

#include "ExpressionGrammar.h"
#include "QarZebSharedUnit.h"

#include <algorithm>
#include <span>

using Text = QarUnicodeString;
using View = std::u16string_view;

namespace
{
// Those that begin alike stand from long to short.
constexpr View leads[] = {u"must be",  u"must",   u"has to be", u"have to be", u"should be",
                          u"shall be", u"may be", u"does",      u"is",         u"are"};

// The first row that fits is taken, so "greater than or equal to" has to stand before "greater
// than"; otherwise "or equal to" would be left over.
constexpr struct Phrase {
    View words;
    const char *sign, *opposite; // behind "not"
} phrases[] = {
    {u"greater than or equal to", ">=", "<"},
    {u"less than or equal to", "<=", ">"},
    {u"greater than", ">", "<="},
    {u"more than", ">", "<="},
    {u"larger than", ">", "<="},
    {u"bigger than", ">", "<="},
    {u"higher than", ">", "<="},
    {u"longer than", ">", "<="},
    {u"above", ">", "<="},
    {u"exceeds", ">", "<="},
    {u"exceed", ">", "<="},
    {u"less than", "<", ">="},
    {u"smaller than", "<", ">="},
    {u"lower than", "<", ">="},
    {u"shorter than", "<", ">="},
    {u"below", "<", ">="},
    {u"at least", ">=", "<"},
    {u"at most", "<=", ">"},
    {u"minimum", ">=", "<"},
    {u"maximum", "<=", ">"},
    {u"min", ">=", "<"},
    {u"max", "<=", ">"},
    {u"equal to", "==", "<>"},
    {u"equals", "==", "<>"},
    {u"the same as", "==", "<>"},
    {u"either", "==", "<>"},
};
constexpr Phrase equality = {u"", "==", "<>"}; // "is" alone

// The word behind the phrase, or that one where something else stands.
std::size_t Skip(const QarZebWords& words, std::size_t word, View phrase)
{
    // Compares word by word. A result equal to the start means no match, which the callers test
    // with ">".
    std::size_t i = word;
    while (!phrase.empty()) {
        const std::size_t length = std::min(phrase.find(u' '), phrase.size());
        if (!words.Is(i++, phrase.substr(0, length))) return word;
        // The last word has no blank behind it, and remove_prefix must not go beyond the end.
        phrase.remove_prefix(std::min(length + 1, phrase.size()));
    }
    return i;
}

std::size_t SkipAny(const QarZebWords& words, std::size_t word, std::span<const View> some)
{
    for (const View phrase : some)
        if (const std::size_t behind = Skip(words, word, phrase); behind > word) return behind;
    return word;
}

// Elsewhere in a rule, "is" may be meant to assign.
bool IsInCondition(const QarZebWords& words, std::size_t word)
{
    // Outside of rules, there is no such doubt and every place counts.
    if (!words.IsOfKind(QarZebWords::First, {RULE_MODE, RULE_EDIT_MODE})) return true;
    // Goes back to the nearest word that decides. In "if a is 3" that is the IF; in "x = a is 3"
    // it is the assigned name x, so "is" stays as it is.
    while (!words.IsOfKind(word, {0, IF, WHILE, THEN, LBRACE, RBRACE, ASSIGNED_NAME}) && !words.Is(word, u"when"))
        --word;
    // Of the words where the walk stops, only "when" can be a NAME.
    return words.IsOfKind(word, {IF, WHILE, NAME});
}

// Between 100 and 200 mm, behind that word
QarZebWayOut InsteadOfRange(const QarZebWords& words, std::size_t phrase, std::size_t range, bool isOutside)
{
    // The longer openings come first here too: "in the range" would otherwise match and leave
    // "from" or "of" in front of the number.
    constexpr View openings[] = {u"between",         u"within",       u"from",    u"in the range from",
                                 u"in the range of", u"in the range", u"in range"};
    const std::size_t least = SkipAny(words, range, openings), joint = words.EndOfQuantity(least), most = joint + 1;
    const bool isRange = least > range && (words[joint].kind == AND || words.Is(joint, u"to"));
    if (!isRange || !words.BeginsOperand(least) || !words.BeginsOperand(most)) return {};
    // "Rod between 100 and 200 mm" becomes "Rod >= 100mm and Rod <= 200 mm": the compared value is
    // written twice, and the first number borrows the unit of the second. Negated, it is "Rod <
    // 100mm or Rod > 200 mm".
    const std::size_t begin = words.BeginOfValue(phrase, QarZebBinding::Sum), end = words.EndOfQuantity(most);
    const Text compared = words.Text(begin, phrase), from = words.Text(least, joint), to = words.Text(most, end);
    const Text own = compared + (isOutside ? " < " : " >= ") + from + QarZebSharedUnit(from, to) +
                     (isOutside ? " or " : " and ") + compared + (isOutside ? " > " : " <= ") + to +
                     QarZebSharedUnit(to, from);
    return words.Instead(begin, end, words.Replacing(begin, end, own));
}
} // namespace

QarZebWayOut QarZebInsteadOfSpoken(const QarZebWords& words, std::size_t word)
{
    // A unit is no phrase: without this test, "min" in such a duration would be read as a minimum.
    const bool isBehindValue = words.EndsOperand(word - 1) && !words.IsUnit(word), // 2 min 30 s
        isBehindJoint = words.IsOfKind(word - 1, {AND, OR});                       // at least 0.2 mm and at most 0.5 mm
    if (!(isBehindValue || isBehindJoint) || !IsInCondition(words, word)) return {};
    const std::size_t behindLead = SkipAny(words, word, leads);
    // "no" serves phrases like "is no more than 5", which turns into "<= 5".
    const bool hasLead = behindLead > word, isNegated = words.Is(behindLead, u"not") || words.Is(behindLead, u"no");
    const std::size_t begin = behindLead + isNegated;
    // A range needs the value in front of it for both comparisons, and behind "and" or "or" there
    // is none.
    const QarZebWayOut range = isBehindValue ? InsteadOfRange(words, word, begin, isNegated) : QarZebWayOut();
    if (range) return range;
    // "is in" and "is not in" just lose their lead, since the language has these operators itself.
    if (hasLead && words.Is(begin, u"in")) return words.Instead(word, begin + 1, isNegated ? "not in" : "in");
    const auto* found =
        std::ranges::find_if(phrases, [&](const Phrase& row) { return Skip(words, begin, row.words) > begin; });
    const bool isEquality = found == std::end(phrases);
    const Phrase& phrase = isEquality ? equality : *found;
    // The phrase for equality has no words, so the end is the beginning here and the operand
    // follows directly.
    const std::size_t end = Skip(words, begin, phrase.words);
    // Without a lead and without a phrase, nothing was said that could be a comparison. An operand
    // has to follow in any case.
    if ((isEquality && !hasLead) || !words.BeginsOperand(end)) return {};
    // "Gap is not at least 0.2 mm" has the lead "is", a negation and the phrase "at least", so the
    // words up to "least" become "<".
    return words.Instead(word, end, isNegated ? phrase.opposite : phrase.sign);
}
