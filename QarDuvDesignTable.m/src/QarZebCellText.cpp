/*
 * Reads limits out of cells and column names, and writes parameter values as the text of cells.
 * The constructor looks for the first of each mark and accepts a range or a default only if its
 * marks stand in the right order. In the other direction, Of takes the column's unit if it fits
 * the measured quantity, else the value's own unit, and converts the number from MKS before
 * writing it.
 */
#include "QarZebCellText.h"

#include "QarBlanks.h"
#include "QarIList.h"
#include "QarIZebInst.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebExprServices.h"
#include "QarZebNumbersDisplay.h"

QarZebCellText::QarZebCellText(const QarUnicodeString& text, bool isName) : value(text)
{
    const std::u16string_view units = text.Units();
    const auto find = [&](char16_t mark) { return static_cast<int>(units.find(mark)); };
    // The text strictly between two marks. In "[10;50]<20>" the marks are at 0, 3, 6, 7 and 10, so
    // low is "10", high is "50" and the default is "20".
    const auto between = [&](int before, int after) { return text.SubString(before + 1, after - before - 1); };
    const int open = find(u'['), separator = open < 0 ? -1 : find(u';'), close = open < 0 ? -1 : find(u']');
    const int begin = find(u'<'), end = begin < 0 ? -1 : find(u'>');
    const bool isRangeThere = open >= 0 && open < separator && separator < close;
    const bool isDefaultThere = begin >= 0 && begin < end;
    if (!isRangeThere && !isDefaultThere) return;
    const auto isLimit = [&](int i) {
        return (isRangeThere && open <= i && i <= close) || (isDefaultThere && begin <= i && i <= end);
    };
    // For a cell, one character outside the limits that isn't blank ends the reading before any
    // flag is set, so the whole text remains the value. A name skips this test.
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
    // Cuts out the brackets and what they enclose, but leaves a default: "Length[1;5]<3>" becomes
    // "Length<3>".
    return name.SubString(0, open) + name.SubString(close + 1, -1);
}

// Writing

namespace
{
// The unit with that symbol, if it is one of what the value measures.
QarIZebUnit_var FindUnit(const QarUnicodeString& symbol, const QarIZebMKSUnit_var& measured)
{
    const QarIZebUnit_var unit = symbol.GetLengthInChar() ? QarTypeRegistry::Get().FindUnit(symbol) : QarIZebUnit_var();
    return unit && measured->IsKnown() && measured->IsEqual(unit->Magnitude()->MKS()) ? unit : QarIZebUnit_var();
}

// The unit in which users see the value. Null for plain numbers, and for what is none.
QarIZebUnit_var OwnUnit(const QarIZebInst_var& value, const QarIZebMKSUnit_var& measured)
{
    const QarIZebMagnitude_var declared = value->Type();
    const QarIZebMagnitude_var quantity = declared ? declared : QarParmDictionary::FindMagnitude(measured->Name());
    return quantity ? quantity->Unit() : QarIZebUnit_var();
}
} // namespace

QarUnicodeString QarZebCellText::Of(const QarIZebParm_var& parameter, const QarUnicodeString& columnUnit)
{
    if (!parameter->IsSet() || QarIList_var(QarZebExprServices::ObjectIn(parameter))) return {};
    const QarIZebInst_var value = parameter->Value();
    const QarIZebMKSUnit_var measured = QarIZebMKS_var(parameter)->GetMKS();
    const QarIZebUnit_var ofColumn = FindUnit(columnUnit, measured),
                          unit = ofColumn ? ofColumn : OwnUnit(value, measured);
    const bool isPlain =
        value->Type() == QarParmDictionary::RealType && measured->IsEqual(QarParmDictionary::RealType->MKS());
    // Without a unit, only a plain real is written with the full digits; anything else takes the
    // text that the parameter shows.
    if (!unit && !isPlain) return parameter->Show();
    const double number = value->AsReal();
    const QarUnicodeString text = QarZebNumbersDisplay::Text(unit ? unit->ConvertFromMKS(number) : number, digits);
    // The symbol is added only for the value's own unit, since the column's name already tells the
    // other one.
    return ofColumn || !unit ? text : text + unit->Symbol();
}
