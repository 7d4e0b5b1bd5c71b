#include "QarZebMendText.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarBlanks.h"
#include "QarErrorScope.h"
#include "QarNameForms.h"
#include "QarZebForeignStatements.h"
#include "QarZebMajordome.h"
#include "QarZebWords.h"

#include <algorithm>
#include <ranges>

QarUnicodeString QarZebChangeText(QarUnicodeString text, std::vector<QarZebTextChange> changes)
{
    // From the end on. What is inserted at the same place keeps its order.
    std::ranges::stable_sort(changes, {}, &QarZebTextChange::position);
    for (const auto& [position, length, own] : std::views::reverse(changes)) {
        const int end = position + length;
        // Signs kept the words apart, as in b&&!c.
        const bool joinsBefore = QarIsLetter(text[position - 1]) && QarIsLetter(own[0]) && !QarIsOfWord(text[position]),
                   joinsBehind = QarIsLetter(text[end]) && QarIsOfWord(own[own.GetLengthInChar() - 1]) &&
                                 !QarIsOfWord(text[end - 1]);
        text.Replace(position, length, (joinsBefore ? " " : "") + own + (joinsBehind ? " " : ""));
    }
    return text;
}

// Whether it may mean something else in the language whose signs it has: log is mostly the natural one there, and
// a**b**c is a**(b**c).
static bool IsReadOtherwise(const QarUnicodeString& text)
{
    const QarZebWords words(text);
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i) {
        const std::size_t exponent = i + 1 + (words[i + 1].kind == '-');
        if (words[i].kind == POWER && words[words.EndOfPlainOperand(exponent)].kind == POWER) return true;
        if (words[i].kind == FUNCTION_NAME && words.Text(i, i + 1) == "log" && !words.IsOfKind(i - 1, {MEMBER, ':'}))
            return true;
    }
    return false;
}

// Whether it has l[3], or else the list [3, 5].
static bool HasItem(const QarUnicodeString& text, bool isList)
{
    const QarZebWords words(text);
    for (std::size_t i = QarZebWords::First; i < words.End(); ++i)
        if (words[i].kind == '[' && (words[i - 1].kind == LIST_NAME) != isList) return true;
    return false;
}

QarUnicodeString QarZebWithSingleBlanks(const QarUnicodeString& text)
{
    std::u16string own;
    char16_t quote = 0;
    for (const char16_t sign : text.Units()) {
        const bool isQuote = sign == u'"' || sign == u'`';
        if (isQuote && (!quote || quote == sign)) quote = quote ? 0 : sign;
        const bool isBlank = QarIsBlankOrLineEnd(sign) && !quote;
        if (!isBlank)
            own += sign;
        else if (!own.empty() && own.back() != u' ')
            own += u' ';
    }
    return QarUnicodeString(QarTrimmedBehind(std::u16string_view(own)));
}

QarUnicodeString QarZebMendText(const QarUnicodeString& text,
                                const std::function<QarZebParseError*(const QarUnicodeString&)>& read,
                                bool hasStatements)
{
    const int mostReadings = 20, longestText = hasStatements ? 500 : 200;
    const bool mayHaveLines = hasStatements || text.SearchSubString("\n") < 0;
    if (text.GetLengthInChar() > longestText || !mayHaveLines || IsReadOtherwise(text)) return {};
    const QarErrorScope errors(QarErrorScope::Forget);
    // Nobody knows whether the items of [3, 5] are meant to count from 0, as elsewhere, or from 1.
    const bool isUnclear = HasItem(text, true) && HasItem(text, false);
    QarUnicodeString mended = text;
    for (int i = 0; i < mostReadings && mended.GetLengthInChar() < 2 * longestText;
         ++i) { // some parts are written twice
        const std::unique_ptr<const QarZebParseError> mistake(read(mended));
        if (!mistake) return isUnclear && HasItem(mended, false) ? QarUnicodeString() : mended;
        if (mistake->changes.empty() || mistake->note.GetLengthInChar()) break;
        mended = QarZebChangeText(mended, mistake->changes);
    }
    return {};
}

bool QarZebMendStatements(QarZebParseError& mistake, QarZebMajordome& names)
{
    std::optional<std::vector<QarZebTextChange>> changes = QarZebForeignStatements(names).Changes();
    if (changes && changes->empty()) return false;
    const int lead = static_cast<int>(names.Text().Units().find(u'\n')) + 1; // the line of the mode
    mistake.changes = std::move(changes).value_or(std::vector<QarZebTextChange>());
    for (QarZebTextChange& change : mistake.changes) change.position -= lead;
    return !mistake.changes.empty();
}

bool QarZebTellsAll(const QarZebParseError& mistake, const QarUnicodeString& text, const QarUnicodeString& mended)
{
    if (mistake.changes.size() != 1 || !(QarZebChangeText(text, mistake.changes) == mended)) return false;
    const auto& [position, length, own] = mistake.changes[0];
    if (length == 0) return false; // messages only tell what stands there
    const QarUnicodeString foreign = text.SubString(position, length);
    return text.SearchSubString(foreign) == text.SearchSubString(foreign, text.GetLengthInChar(), 2); // is the only one
}
