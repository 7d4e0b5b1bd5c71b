/*
 * Finds the statement that contains a value and rewrites it with other statements in front. The
 * constructor searches for its first word once, and 0 means that no place is certain. Instead
 * reads from that word, so the object has to be tested as a bool before. New names for the
 * statements in front come from QarZebFreeName.
 */
#include "QarZebStatementAround.h"

#include "ExpressionGrammar.h"
#include "QarZebMajordome.h"
#include "QarZebValueServices.h"

#include <algorithm>

using Text = QarUnicodeString;

Text QarZebFreeName(const Text& wanted, const QarZebWords& words, QarZebMajordome& names,
                    const std::vector<Text>& others)
{
    const auto isTaken = [&](const Text& name) {
        // Back quotes don't make a name different, so they are removed before the comparison.
        for (std::size_t i = QarZebWords::First; i < words.End(); ++i)
            if (QarZebValueServices::SuppressBackQuote(words.Text(i, i + 1)) == name) return true;
        return std::ranges::find(others, name) != others.end() || names.FindHolder(name);
    };
    Text name = wanted;
    // The numbers start at 2: if L and L2 are taken, the name is L3.
    for (int number = 2; isTaken(name); ++number) name = wanted + QarNumberText(number);
    return name;
}

// First() reads the words and begin_, so first_ has to remain the last of these members in the
// class.
QarZebStatementAround::QarZebStatementAround(QarZebMajordome& names, const QarZebWords& words, std::size_t begin,
                                             std::size_t end)
    : names_(names), words_(words), begin_(begin), end_(end), first_(First())
{
}

// In a loop, local lists would still have the values of the last run.
bool QarZebStatementAround::IsRepeated() const
{
    // Goes outwards bracket by bracket. In "for ... { if c { value } }", the inner brace leads
    // back to the IF, and the outer one to the FOR, which settles it.
    for (std::size_t i = words_.BracketAround(begin_); words_[i].kind; i = words_.BracketAround(i)) {
        std::size_t head = i;
        while (words_[head].kind && !words_.IsOfKind(head, {FOR, IF, ELSE})) --head;
        if (words_[i].kind == LBRACE && words_[head].kind == FOR) return true;
    }
    return false;
}

std::size_t QarZebStatementAround::First() const
{
    const bool isRule = words_.IsOfKind(QarZebWords::First, {RULE_MODE, RULE_EDIT_MODE});
    if (!isRule || IsRepeated()) return 0;
    std::size_t block = begin_;
    // Round and square brackets are parts of the statement, so the search goes on to the block
    // around them.
    do block = words_.BracketAround(block);
    while (words_.IsOfKind(block, {'(', '['}));
    const auto holdsValue = [&](std::size_t i) { return i == begin_ || words_.EndOfValue(i) > begin_; };
    // Goes back over the words of the same block, without those in deeper brackets. The nearest
    // assigned name or IF decides, even if its value ends too early; then the result is 0.
    for (std::size_t i = begin_; --i > QarZebWords::First;) {
        if (words_.BracketAround(i) != block) continue;
        // The value begins two words behind the name, after the "=". With a "let" in front, the
        // name isn't the start of the statement.
        if (words_[i].kind == ASSIGNED_NAME) return holdsValue(i + 2) && words_[i - 1].kind != LET ? i : 0;
        // Nothing can be put between "else" and "if".
        if (words_[i].kind == IF) return holdsValue(i + 1) && words_[i - 1].kind != ELSE ? i : 0;
    }
    return 0;
}

QarZebWayOut QarZebStatementAround::Instead(const Text& before, const Text& value) const
{
    // The part from the first word to the value is copied as it stands: for V in "x = 2 * V", that
    // is "x = 2 * ". Only the value itself is exchanged.
    const int position = words_[first_].position;
    return words_.Instead(first_, end_,
                          before + " " + names_.Text().SubString(position, words_[begin_].position - position) +
                              words_.Replacing(begin_, end_, value));
}
