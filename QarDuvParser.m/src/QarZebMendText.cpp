#include "QarZebMendText.h"

#include "ExpressionGrammar.h"
#include "QarAscii.h"
#include "QarErrorScope.h"
#include "QarNameForms.h"
#include "QarZebWords.h"

#include <algorithm>

QarUnicodeString QarZebChangeText(QarUnicodeString text, std::vector<QarZebTextChange> changes)
{
    std::ranges::sort(changes, std::ranges::greater(), &QarZebTextChange::position);
    for (const auto& [position, length, own] : changes) {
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

QarUnicodeString QarZebMendText(const QarUnicodeString& text,
                                const std::function<QarZebParseError*(const QarUnicodeString&)>& read)
{
    constexpr int mostChanges = 20, longestText = 200;
    if (text.GetLengthInChar() > longestText || text.SearchSubString("\n") >= 0 || IsReadOtherwise(text)) return {};
    const QarErrorScope errors(QarErrorScope::Forget);
    QarUnicodeString mended = text;
    for (int i = 0; i <= mostChanges; ++i) {
        const std::unique_ptr<const QarZebParseError> mistake(read(mended));
        if (!mistake) return mended;
        if (mistake->changes.empty()) break;
        mended = QarZebChangeText(mended, mistake->changes);
        if (mended.GetLengthInChar() > 2 * longestText) break; // some changes write a part twice
    }
    return {};
}

bool QarZebTellsAll(const QarZebParseError& mistake, const QarUnicodeString& text, const QarUnicodeString& mended)
{
    if (mistake.changes.size() != 1 || !(QarZebChangeText(text, mistake.changes) == mended)) return false;
    const auto& [position, length, own] = mistake.changes[0];
    if (length == 0) return false; // messages only tell what stands there
    const QarUnicodeString foreign = text.SubString(position, length);
    return text.SearchSubString(foreign) == text.SearchSubString(foreign, text.GetLengthInChar(), 2); // is the only one
}
