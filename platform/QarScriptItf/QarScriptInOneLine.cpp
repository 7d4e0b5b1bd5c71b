#include "QarScriptInOneLine.h"

#include "QarScriptWords.h"

// A comment ends with its line, and so does a condition that has a statement behind `Then`.
QarUnicodeString QarScriptInOneLine(const QarUnicodeString& statements)
{
    using Word = QarScriptWord;

    QarUnicodeString joined;
    Word::Kind before = Word::LineEnd;
    int conditions = 0; // that the present line has begun
    for (const Word& word : QarReadScriptWords(statements)) {
        if (word.kind == Word::If) conditions += before == Word::End ? -1 : 1;
        if (word.kind == Word::LineEnd) {
            for (; conditions > 0 && before != Word::Then; --conditions) joined += " End If";
            conditions = 0;
            if (before != Word::LineEnd) joined += ":";
        } else if (word.kind != Word::TextEnd) {
            joined += (word.isApart || before == Word::LineEnd ? " " : "") + word.text;
        }
        before = word.kind;
    }
    return joined;
}
