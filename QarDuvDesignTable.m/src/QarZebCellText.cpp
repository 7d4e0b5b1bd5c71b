#include "QarZebCellText.h"

#include "QarBlanks.h"

QarZebCellText::QarZebCellText(const QarUnicodeString& text, bool isName) : value(text)
{
    const std::u16string_view units = text.Units();
    const auto find = [&](char16_t mark) { return static_cast<int>(units.find(mark)); };
    const auto between = [&](int before, int after) { return text.SubString(before + 1, after - before - 1); };
    const int open = find(u'['), separator = open < 0 ? -1 : find(u';'), close = open < 0 ? -1 : find(u']');
    const int begin = find(u'<'), end = begin < 0 ? -1 : find(u'>');
    const bool isRangeThere = open >= 0 && open < separator && separator < close;
    const bool isDefaultThere = begin >= 0 && begin < end;
    if (!isRangeThere && !isDefaultThere) return;
    const auto isLimit = [&](int i) {
        return (isRangeThere && open <= i && i <= close) || (isDefaultThere && begin <= i && i <= end);
    };
    for (int i = 0; i < std::ssize(units) && !isName; ++i)
        if (!QarIsBlank(units[i]) && !isLimit(i)) return;

    hasRange = isRangeThere;
    hasDefault = isDefaultThere;
    if (hasRange) {
        low = between(open, separator);
        high = between(separator, close);
    }
    value = hasDefault ? between(begin, end) : QarUnicodeString();
}

QarUnicodeString QarZebCellText::WithoutRange(const QarUnicodeString& name)
{
    const int open = name.SearchSubString("["), close = name.SearchSubString("]");
    if (open < 0 || close < 0 || !QarZebCellText(name, true).HasLimits()) return name;
    return name.SubString(0, open) + name.SubString(close + 1, -1);
}
