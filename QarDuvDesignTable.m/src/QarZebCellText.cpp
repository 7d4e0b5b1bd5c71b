#include "QarZebCellText.h"

QarZebCellText::QarZebCellText(const QarUnicodeString& text) : value(text)
{
    const auto find = [&](char16_t mark) { return static_cast<int>(text.Units().find(mark)); };
    const auto between = [&](int before, int after) { return text.SubString(before + 1, after - before - 1); };
    const int open = find(u'['), separator = open < 0 ? -1 : find(u';'), close = open < 0 ? -1 : find(u']');
    hasRange = open >= 0 && open < separator && separator < close;
    if (hasRange) {
        low = between(open, separator);
        high = between(separator, close);
        value = {};
    }
    const int begin = find(u'<'), end = begin < 0 ? -1 : find(u'>');
    hasDefault = begin >= 0 && begin < end;
    if (hasDefault) value = between(begin, end);
}

QarUnicodeString QarZebCellText::WithoutRange(const QarUnicodeString& name)
{
    const int open = name.SearchSubString("["), close = name.SearchSubString("]");
    if (open < 0 || close < 0 || !QarZebCellText(name).HasLimits()) return name;
    return name.SubString(0, open) + name.SubString(close + 1, -1);
}
