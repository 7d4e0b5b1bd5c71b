#include "QarZebCellText.h"

QarZebCellText::QarZebCellText(const QarUnicodeString& text) : value(text)
{
    const auto find = [&](const char* mark) { return text.SearchSubString(mark); };
    const auto between = [&](int before, int after) { return text.SubString(before + 1, after - before - 1); };
    const int open = find("["), separator = open < 0 ? -1 : find(";"), close = open < 0 ? -1 : find("]");
    hasRange = open >= 0 && open < separator && separator < close;
    if (hasRange) {
        low = between(open, separator);
        high = between(separator, close);
        value = {};
    }
    const int begin = find("<"), end = begin < 0 ? -1 : find(">");
    hasDefault = begin >= 0 && begin < end;
    if (hasDefault) value = between(begin, end);
}

QarUnicodeString QarZebCellText::WithoutRange(const QarUnicodeString& name)
{
    const int open = name.SearchSubString("["), close = name.SearchSubString("]");
    if (open < 0 || close < 0 || !QarZebCellText(name).HasLimits()) return name;
    return name.SubString(0, open) + name.SubString(close + 1, -1);
}
