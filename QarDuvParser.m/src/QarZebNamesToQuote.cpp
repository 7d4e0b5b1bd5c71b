/*
 * Scans the text and proposes quotes for a word of the language that stands where a value belongs,
 * if the majordome also finds a holder for it as a name.
 */
#include "QarZebNamesToQuote.h"

#include "ExpressionGrammar.h"
#include "QarZebMajordome.h"
#include "QarZebValueServices.h"
#include "QarZebWords.h"

// Whether the word of the language can't stand there.
static bool StandsForValue(const QarZebWords& words, std::size_t i)
{
    // With "for" or "each" two words back, Inside belongs to a loop and keeps its meaning.
    if (words[i].kind == INSIDE) return words[i - 2].kind != FOR && !words.Is(i - 2, u"each");
    const bool isBehindOperator = words.BindingOf(i - 1) != QarZebBinding::None || words[i - 1].kind == '(',
               isBeforeOperator = words.BindingOf(i + 1) != QarZebBinding::None || i + 1 == words.End(),
               beginsValue = words.IsOfKind(i - 1, {FORMULA_EDIT_MODE, CHECK_EDIT_MODE, CONSTRAINT_EDIT_MODE}) &&
                             isBeforeOperator; // Then + Do
    // In "a + If > 3", If follows an operator and no parenthesis comes next, so it counts as a
    // value.
    return words.IsOfKind(i, {IF, THEN, ELSE, FOR, WHILE, LET, SET}) && (isBehindOperator || beginsValue) &&
           words[i + 1].kind != '(';
}

std::vector<QarZebTextChange> QarZebFindNamesToQuote(QarZebMajordome& names)
{
    std::vector<QarZebTextChange> changes;
    const QarZebWords words(names.Text());
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        const QarUnicodeString name = words.Text(i, i + 1);
        if (StandsForValue(words, i) && names.FindHolder(name))
            changes.push_back({words[i].position, words[i].length, QarZebValueServices::AsWritten(name)});
    }
    return changes;
}
