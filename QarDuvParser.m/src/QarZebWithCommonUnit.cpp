/*
 * Gives the values of a list the unit that stands only behind the last one: 10; 20 mm becomes
 * 10mm; 20 mm.
 */
#include "QarZebWithCommonUnit.h"

#include "QarZebMendText.h"
#include "QarZebWords.h"

QarUnicodeString QarZebWithCommonUnit(const QarUnicodeString& row)
{
    const QarZebWords words(row);
    std::size_t unit = words.End() - 1; // perhaps of several words, as N/mm²
    while (unit > QarZebWords::First && !words.IsNumber(unit - 1)) --unit;
    if (!words.IsUnit(unit)) return row;
    const QarUnicodeString symbol = words.Text(unit, words.End());
    std::vector<QarZebTextChange> changes;
    for (std::size_t i = QarZebWords::First; i + 1 < unit; ++i) {
        const bool isNumber = words.IsNumber(i), isSeparator = words.IsOfKind(i, {',', ';'}), isSign = words.IsSign(i);
        // A row with any other word, such as a name, comes back unchanged.
        if (!isNumber && !isSeparator && !isSign) return row;
        // In 1,5; 2 mm only the 5 ends a value.
        const bool endsValue = words.IsOfKind(i + 1, {',', ';'}) && !words.IsDecimalComma(i + 1);
        if (isNumber && endsValue) changes.push_back({words[i].Behind(), 0, symbol});
    }
    return QarZebChangeText(row, changes);
}
