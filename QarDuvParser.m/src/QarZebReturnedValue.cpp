/*
 * Rewrites each "return value" as an assignment to the result. One "return" is replaced per pass,
 * and the words are read again from the changed text, since positions have moved by then. What
 * follows a conditional "return" is wrapped in an else, so that it still doesn't run after it.
 */
#include "QarZebReturnedValue.h"

#include "ExpressionGrammar.h"
#include "QarZebMendText.h"
#include "QarZebWords.h"

namespace
{
// What comes behind the value of a "return".
struct Rest {
    std::size_t begin;
    int closed = 0;      // blocks that end before it
    bool isLeft = false; // by the "return"
};
} // namespace

static Rest FindRest(const QarZebWords& words, std::size_t endOfValue)
{
    Rest rest{endOfValue};
    // Steps over separators and closing braces; each brace is a block that the "return" leaves.
    for (; words.IsOfKind(rest.begin, {';', RBRACE}); ++rest.begin) rest.closed += words[rest.begin].kind == RBRACE;
    const std::size_t i = rest.begin;
    // On the same line and with nothing in between, only another "return" counts as a statement of
    // its own.
    const bool isApart = i > endOfValue || words.BeginsLine(i) || words.Is(i, u"return"),
               isOtherBranch = words.Is(i, u"else") || words.Is(i, u"elif") || words.Is(i, u"elseif");
    rest.isLeft = isApart && !isOtherBranch && i < words.End();
    return rest;
}

QarUnicodeString QarZebAssignReturned(QarUnicodeString text, const QarUnicodeString& result)
{
    const QarUnicodeString written = text;
    for (;;) {
        const QarZebWords words(text);
        std::size_t i = QarZebWords::First;
        while (i < words.End() && !words.Is(i, u"return")) ++i;
        if (i == words.End()) return text;
        std::vector<QarZebTextChange> changes = {{words[i].position, words[i].length, result + " ="}};
        const Rest rest = FindRest(words, words.EndOfValue(i + 1));
        // For "if (a) { if (b) { return 1 } } return 2", closed is 2, and one else can't cover
        // both conditions. The text goes back as it came, without the changes of earlier passes.
        if (rest.isLeft && rest.closed > 1) return written; // by more than one condition
        if (rest.isLeft) {
            // "if (a) { return 1 } return 2" becomes "if (a) { R = 1 } else { return 2 }" for a
            // result R; the next pass takes the second "return".
            const std::size_t end = words.EndOfContent(words.BracketAround(rest.begin));
            changes.push_back({words[rest.begin].position, 0, "else { "});
            changes.push_back({words[end].position, 0, end == words.End() ? " }" : "} "});
        }
        text = QarZebChangeText(text, changes);
    }
}
