/*
 * Collects the changes that turn foreign statements into own ones, and words them as messages.
 * Foreign counting is looked for before the statements, which a QarZebStatementReader reads up to
 * a position or to the end of the text. FindBefore tells the first mistake, InsteadOf answers for
 * one word, and Changes gives what to change in the text. The two Tell methods make the messages,
 * from single changes or from a whole statement.
 */
#include "QarZebForeignStatements.h"

#include "QarBlanks.h"
#include "QarMsgCatalog.h"
#include "QarZebForeignCounting.h"
#include "QarZebForeignWord.h"
#include "QarZebMajordome.h"
#include "QarZebMendText.h"
#include "QarZebNamesToQuote.h"
#include "QarZebSpokenComparison.h"
#include "QarZebStatementReader.h"
#include "QarZebValueServices.h"

#include <algorithm>

using Text = QarUnicodeString;

std::optional<QarZebMistake> QarZebForeignStatements::FindBefore(int position) const
{
    // Comes first, while it is clear where the text is from.
    const std::vector<QarZebTextChange> counting = QarZebFindForeignCounting(names_);
    // All changes of the counting are told together, at the position of the first.
    if (!counting.empty()) return QarZebMistake{counting[0].position, Tell(counting)};
    const QarZebStatementReader read(names_, position);
    for (const QarZebReadStatement& statement : read.Statements()) {
        if (statement.changes.empty()) continue;
        // The changes of a statement needn't be in the order of the text, so the smallest position
        // is searched. Only the first statement with changes decides: if it changes behind the
        // given position, nothing is told.
        const int first = std::ranges::min(statement.changes, {}, &QarZebTextChange::position).position;
        return first <= position ? std::optional(QarZebMistake{first, Tell(statement)}) : std::nullopt;
    }
    // Reached only when none of the statements read has to change.
    const std::optional<QarZebWord>& taken = read.TakenName();
    if (!taken) return {};
    const Text name = QarZebValueServices::SuppressBackQuote(names_.Text().SubString(taken->position, taken->length));
    return QarZebMistake{taken->position, QarGetNlsString("QarZebErrors", "NameTaken", {name})};
}

// The range of a change is half open, so an insertion, whose length is 0, never matches a word.
// The whole statement is told, even if only one of its changes lies there.
QarZebWayOut QarZebForeignStatements::InsteadOf(int position) const
{
    const QarZebStatementReader read(names_, position);
    for (const QarZebReadStatement& statement : read.Statements())
        for (const auto& [begin, length, own] : statement.changes)
            if (begin <= position && position < begin + length) return Tell(statement);
    return {};
}

// Works in stages: names to quote, counting, spoken comparisons, then statements. The first stage
// that finds something returns without the later ones. An empty list means that all was understood
// and nothing has to change, unlike no list at all.
std::optional<std::vector<QarZebTextChange>> QarZebForeignStatements::Changes() const
{
    std::vector<QarZebTextChange> changes = QarZebFindNamesToQuote(names_);
    if (changes.empty()) changes = QarZebFindForeignCounting(names_);
    if (!changes.empty()) return changes;
    const QarZebWords words(names_.Text());
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) // their parts are found by their signs
        if (const QarZebWayOut spoken = QarZebInsteadOfSpoken(words, i)) return spoken.changes;
    const QarZebStatementReader read(names_, names_.Text().GetLengthInChar());
    if (!read.AreUnderstood()) return {};
    for (const QarZebReadStatement& statement : read.Statements())
        std::ranges::copy(statement.changes, std::back_inserter(changes));
    return changes;
}

// If only blanks are left of the own text, the foreign word just has to go, and is told as
// superfluous.
static Text TellChange(const Text& foreign, const Text& own)
{
    const Text told = QarTrimmed(own);
    if (told.GetLengthInChar()) return QarZebTellInstead(foreign, told);
    return QarGetNlsString("QarZebErrors", "SignSuperfluous", {"", QarGetNlsString("QarZebErrors", "Word", {foreign})});
}

QarZebWayOut QarZebForeignStatements::Tell(const std::vector<QarZebTextChange>& changes) const
{
    QarZebWayOut wayOut("", changes);
    for (const auto& [position, length, own] : changes) {
        // Parts the sentences: a message that already ends with a point gets only a blank, others
        // a point, too.
        if (wayOut) wayOut.message += wayOut.message.Units().ends_with(u'.') ? " " : ". ";
        wayOut.message += TellChange(names_.Text().SubString(position, length), own);
    }
    return wayOut;
}

// A few words are told by themselves, other changes with the whole statement.
QarZebWayOut QarZebForeignStatements::Tell(const QarZebReadStatement& statement) const
{
    constexpr std::size_t most = 2;
    const auto& [begin, end, changes] = statement;
    // An insertion has no foreign word that a message could name, so it needs the whole statement.
    const auto isWord = [](const QarZebTextChange& change) { return change.length > 0; };
    if (changes.size() <= most && std::ranges::all_of(changes, isWord)) return Tell(changes);
    std::vector<QarZebTextChange> inside = changes;
    // Positions count from the beginning of the text, but the cut out statement begins at 0: for
    // one that begins at 40, position 47 becomes 7.
    for (QarZebTextChange& change : inside) change.position -= begin;
    const Text own = QarZebChangeText(names_.Text().SubString(begin, end - begin), inside);
    return QarZebWriteInstead(names_.Text().Units(), begin, end - begin, QarZebWithSingleBlanks(own));
}
