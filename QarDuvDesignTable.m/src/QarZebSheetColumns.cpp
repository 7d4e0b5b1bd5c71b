#include "QarZebSheetColumns.h"

#include "QarIZebSheet.h"
#include "QarIZebUnit.h"
#include "QarJuxServices.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
#include "QarZebMeasure.h"

#include <algorithm>
#include <limits>
#include <unordered_set>

QarZebSheetColumns::Column::Column(const QarUnicodeString& header)
    : name(QarZebCellText::WithoutRange(header)), limits(header)
{
    unit = QarJuxServices::ExtractUnitExtension(name, QarZeb::True);
    if (!(name == " ")) name = name.Strip(3, ' ');
    const int close = unit.SearchSubString(")");
    if (close > 0) symbol = unit.SubString(1, close - 1).Strip(4, ' ');
}

bool QarZebSheetColumns::Append(const Column& column)
{
    const bool isNew = places_.emplace(column.name, Size() + 1).second;
    if (!isNew && !refused_) refused_ = column.name;
    if (refused_) return false;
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
// Numbers with the same unit are read alike: one of them tells of all whether a type takes them, and the unit is looked
// up once.
class CellReader
{
  public:
    CellReader(const QarUnicodeString& columnUnit, QarZebSheetValues& values) : columnUnit_(columnUnit), values_(values)
    {
    }

    // The number, in storage units; 0 for what is none.
    double Read(const QarUnicodeString& text, int row)
    {
        const auto measure = QarZebMeasure::Read(text);
        if (!measure) return ReadOther(text, row);
        Kind& kind = kinds_[measure->symbol];
        const bool isWhole = IsWhole(text, measure->number);
        if (!std::exchange(isWhole ? kind.hasWhole : kind.hasReal, true)) {
            const QarUnicodeString whole = text + columnUnit_;
            values_.samples.push_back({whole, row});
            double number = 0;
            kind.isNumber = QarJuxServices::IsNumerical(whole, number);
            QarIZebType_var type;
            const QarUnicodeString symbol = measure->symbol + columnUnit_;
            if (symbol.GetLengthInChar()) QarZebEquationContext::GetDictionary()->FindUnit(symbol, type, kind.unit);
        }
        values_.areNumbers &= kind.isNumber;
        if (!kind.isNumber) return 0;
        return kind.unit ? kind.unit->ConvertToMKS(measure->number) : measure->number;
    }

  private:
    struct Kind {
        bool hasWhole = false, hasReal = false, isNumber = false;
        QarIZebUnit_var unit;
    };

    // As the type of whole numbers reads them.
    static bool IsWhole(const QarUnicodeString& text, double number)
    {
        using Limits = std::numeric_limits<int>;
        return number >= Limits::min() && number <= Limits::max() &&
               text.Units().find_first_of(u".eE") == text.Units().npos;
    }

    // Other texts, and numbers with a decimal comma.
    double ReadOther(const QarUnicodeString& text, int row)
    {
        const QarUnicodeString whole = text + columnUnit_;
        double number = 0;
        values_.areNumbers &= QarJuxServices::IsNumerical(whole, number) != QarZeb::False;
        if (others_.insert(whole).second) values_.samples.push_back({whole, row});
        return number;
    }

    const QarUnicodeString& columnUnit_;
    QarZebSheetValues& values_;
    std::unordered_map<QarUnicodeString, Kind> kinds_; // by the unit in the cell
    std::unordered_set<QarUnicodeString> others_;
};

// The first row whose text isn't of that type; 0 for none.
int FindOther(const std::vector<QarZebSheetValues::Sample>& samples, const QarIZebType_var& type)
{
    const auto found = std::ranges::find_if(
        samples, [&](const auto& sample) { return !QarJuxServices::TypeIsCompliant(type, sample.text); });
    return found == samples.end() ? 0 : found->row;
}
} // namespace

bool QarZebSheetValues::Fit(const QarIZebType_var& type) const { return !FindOther(samples, type); }

int QarZebSheetValues::FindMisfit(const QarIZebType_var& type) const
{
    const int value = FindOther(samples, type), byDefault = FindOther(defaults, type);
    return value && byDefault ? std::min(value, byDefault) : value + byDefault;
}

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
    CellReader reader(symbol, values);
    for (int row = 2; row <= cells->Size(); ++row) {
        const QarZebCellText cell(std::as_const(*cells)[row]);
        const bool isValue = cell.IsPlainValue();
        values.numbers.push_back(isValue ? reader.Read(cell.value, row) : 0);
        values.areEmpty &= !isValue;
        values.haveRanges |= cell.HasBounds();
        if (row == 2) values.isFirstOpen = !cell.value.GetLengthInChar();
        if (cell.HasLimits()) values.defaults.push_back({QarJuxServices::AddUnitExtension(cell.value, symbol), row});
    }
    return values;
}
