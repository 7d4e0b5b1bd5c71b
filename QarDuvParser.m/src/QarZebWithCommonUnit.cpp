#include "QarZebWithCommonUnit.h"

#include "ExpressionGrammar.h"
#include "QarZebMendText.h"
#include "QarZebWords.h"

QarUnicodeString QarZebWithCommonUnit(const QarUnicodeString& row)
{
    const QarZebWords words(row);
    std::size_t unit = words.End() - 1; // perhaps of several words, as N/mm²
    while (unit > QarZebWords::First && !words.IsOfKind(unit - 1, {INTEGER_NUMBER, REAL_NUMBER})) --unit;
    if (!words.IsUnit(unit)) return row;
    const QarUnicodeString symbol = words.Text(unit, words.End());
    std::vector<QarZebTextChange> changes;
    for (std::size_t i = QarZebWords::First; i + 1 < unit; ++i) {
        const bool isNumber = words.IsOfKind(i, {INTEGER_NUMBER, REAL_NUMBER}),
                   isSeparator = words.IsOfKind(i, {',', ';'}), isSign = words.IsSign(i);
        if (!isNumber && !isSeparator && !isSign) return row;
        const bool endsValue = words.IsOfKind(i + 1, {',', ';'}) && !words.IsDecimalComma(i + 1);
        if (isNumber && endsValue) changes.push_back({words[i].position + words[i].length, 0, symbol});
    }
    return QarZebChangeText(row, changes);
}
