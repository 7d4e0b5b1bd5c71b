#include "QarZebSheetColumns.h"

#include "QarIZebSheet.h"
#include "QarJuxServices.h"
#include "QarZebMeasure.h"

#include <algorithm>
#include <unordered_set>

QarZebSheetColumns::Column::Column(const QarUnicodeString& header)
    : name(QarZebCellText::WithoutRange(header)), limits(header)
{
    unit = QarJuxServices::ExtractUnitExtension(name, QarZeb::True);
    if (!(name == " ")) name = name.Strip(3, ' ');
    const int close = unit.SearchSubString(")");
    if (close > 0) symbol = unit.SubString(1, close - 1).Strip(4, ' ');
}

void QarZebSheetColumns::RemoveAll() { *this = {}; }

bool QarZebSheetColumns::Append(const Column& column)
{
    if (!places_.emplace(column.name, Size() + 1).second) return false;
    names_.Append(column.name);
    columns_.push_back(column);
    return true;
}

int QarZebSheetColumns::Find(const QarUnicodeString& name) const
{
    const auto found = places_.find(name);
    return found == places_.end() ? 0 : found->second;
}

// Cells as values

namespace
{
// Numbers with the same unit are read alike, so one of them tells of all whether a type takes them.
QarUnicodeString KindOf(const QarUnicodeString& text)
{
    const auto measure = QarZebMeasure::Read(text);
    if (!measure) return text;
    const QarIZebType_var type = QarJuxServices::TypeOfValue(text);
    return (type ? type->Name() : "") + " " + measure->symbol;
}

bool AllFit(const std::vector<QarUnicodeString>& texts, const QarIZebType_var& type)
{
    return std::ranges::all_of(
        texts, [&](const QarUnicodeString& text) { return QarJuxServices::TypeIsCompliant(type, text); });
}
} // namespace

bool QarZebSheetValues::Fit(const QarIZebType_var& type) const { return AllFit(samples, type); }
bool QarZebSheetValues::DefaultsFit(const QarIZebType_var& type) const { return AllFit(defaults, type); }

const QarZebSheetValues& QarZebSheetColumns::ValuesOf(int column, QarIZebSheet& sheet, unsigned revision) const
{
    if (revision_ != revision) values_.clear();
    revision_ = revision;
    const auto [place, isNew] = values_.try_emplace(column);
    QarZebSheetValues& values = place->second;
    if (isNew && column > Size()) values.numbers.resize(std::max(sheet.Rows() - 1, 0)); // without name, without values
    const QarListValQarUnicodeString* cells = isNew && column <= Size() ? sheet.Column(column) : nullptr;
    if (!cells) return values;
    const QarUnicodeString& symbol = (*this)[column].symbol;
    std::unordered_set<QarUnicodeString> kinds;
    for (int row = 2; row <= cells->Size(); ++row) {
        const QarZebCellText cell((*cells)[row]);
        const QarUnicodeString text = QarJuxServices::AddUnitExtension(cell.value, symbol);
        double number = 0;
        if (cell.HasLimits()) {
            values.haveRanges |= cell.HasBounds();
            values.defaults.push_back(text);
        } else if (text.GetLengthInChar()) {
            values.areEmpty = false;
            values.areNumbers &= QarJuxServices::IsNumerical(text, number) != QarZeb::False;
            if (kinds.insert(KindOf(text)).second) values.samples.push_back(text);
        }
        if (row == 2) values.isFirstOpen = !text.GetLengthInChar();
        values.numbers.push_back(number);
    }
    return values;
}
