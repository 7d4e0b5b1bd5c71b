/*
 * Turns the header row and the cells below it into named columns and numbers in storage units. The
 * constructor settles the names that Find and FindMeant search later. ValuesOf reads a column for
 * one type on first demand: Read hands each plain cell to a CellReader, which gathers samples and
 * remembers the unit of each number, and Convert scales the numbers once all rows are in. Fit and
 * FindMisfit then ask a type about the samples instead of every cell. The values are kept per
 * column and type until the sheet's revision changes.
 */
#include "QarZebSheetColumns.h"

#include "QarBlanks.h"
#include "QarIZebUnit.h"
#include "QarJuxServices.h"
#include "QarTypeRegistry.h"
#include "QarZebMeasure.h"
#include "QarZebSheet.h"
#include "QarZebSpelling.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <unordered_set>

// The full name is saved before the body takes the unit out: "Length (mm)" leaves "Length" as
// name, "(mm)" as unit, "mm" as symbol and "Length (mm)" as nameWithUnit. KeepBrackets relies on
// that copy.
QarZebSheetColumns::Column::Column(const QarUnicodeString& header)
    : name(QarZebCellText::WithoutRange(header)), limits(header, true), nameWithUnit(QarTrimmedBehind(name))
{
    unit = QarJuxServices::ExtractUnitExtension(name, QarZeb::True);
    if (name.GetLengthInChar() > 1) name = QarTrimmedBehind(name);
    const int close = unit.SearchSubString(")");
    if (close > 0) symbol = QarWithUsualSpaces(unit.SubString(1, close - 1)).Strip(4, ' ');
}

bool QarZebSheetColumns::Column::HasUnknownUnit() const
{
    return unit.GetLengthInChar() && !QarTypeRegistry::Get().FindUnit(symbol);
}

void QarZebSheetColumns::Column::KeepBrackets()
{
    name = nameWithUnit;
    unit = symbol = {};
}

QarZebSheetColumns::QarZebSheetColumns(const QarListValQarUnicodeString& headers,
                                       const QarListValQarUnicodeString& bound)
{
    std::vector<Column> columns;
    std::unordered_map<QarUnicodeString, int> uses; // of each name
    // All names are counted before one is settled, because a later column matters too: "Label
    // (de)" and "Label (en)" both count for "Label", so both keep their brackets. A column with a
    // real unit counts as well.
    for (const QarUnicodeString& header : headers) ++uses[columns.emplace_back(header).name];
    for (Column& column : columns) {
        const bool lacksBrackets = column.HasUnknownUnit(),
                   needsThem = lacksBrackets && (uses[column.name] > 1 || bound.Locate(column.nameWithUnit));
        if (needsThem) column.KeepBrackets();
        if (places_.Find(column.name, QarNameForm::AsWritten) >= 0) {
            refused_ = column.name;
            return;
        }
        places_.Add(column.name);
        names_.Append(column.name);
        columns_.push_back(column);
        // Size() already includes this column here, so it is the column's place counted from 1, as
        // Find returns it.
        if (lacksBrackets && !needsThem) withBrackets_.try_emplace(column.nameWithUnit, Size());
    }
}

int QarZebSheetColumns::Find(const QarUnicodeString& name) const
{
    if (const int place = places_.Find(name, QarNameForm::Any); place >= 0) return place + 1;
    const auto found = withBrackets_.find(name);
    return found == withBrackets_.end() ? 0 : found->second;
}

QarUnicodeString QarZebSheetColumns::FindMeant(const QarUnicodeString& name) const
{
    if (Find(name)) return {};
    // From the surest match to the loosest: the name without its brackets, then a column that
    // differs just by its own brackets, then a similar spelling.
    const QarUnicodeString withoutUnit = Column(name).name;
    if (const int column = Find(withoutUnit)) return names_[column];
    for (const QarUnicodeString& known : names_) // "Price (EUR)"
        if (Column(known).name == withoutUnit) return known;
    QarZebSpelling spelling(withoutUnit);
    for (const QarUnicodeString& known : names_) spelling.Compare(known);
    return spelling.Found();
}

// Cells as values

namespace
{
constexpr double none = std::numeric_limits<double>::quiet_NaN();

// Numbers with the same unit are read alike: one of them tells of all whether a type takes them, and the unit is looked
// up once.
class CellReader
{
  public:
    CellReader(const QarUnicodeString& columnUnit, QarZebSheetValues& values)
        : columnUnit_(columnUnit), values_(values), units_(values.numbers.size())
    {
    }

    // Also a number with a decimal comma, which no parameter takes.
    void Read(const QarUnicodeString& text, int row)
    {
        const bool hasComma = text.Units().find(u',') != text.Units().npos;
        QarUnicodeString withPoint = text;
        if (hasComma) QarJuxServices::ConvertFrenchDoubleToEnglish(withPoint);
        const auto measure = QarZebMeasure::Read(withPoint);
        Unit* unit = measure ? &Find(measure->symbol) : nullptr;
        const bool isNumber = unit && unit->IsKnown();
        // The cells "1", "2", "2.5" and "3.5" in one unit leave two samples, "1" and "2.5". Words,
        // numbers with unknown units and those with a comma leave one for each different text.
        const bool isNew =
            isNumber && !hasComma ? unit->IsFirst(IsWhole(text, measure->number)) : others_.insert(text).second;
        if (isNew) values_.samples.push_back({QarJuxServices::AddUnitExtension(text, columnUnit_), row});
        values_.areNumbers &= isNumber;
        if (!isNumber) return;
        (unit->hasSymbol ? values_.haveMeasures : values_.haveBareNumbers) = true;
        values_.numbers[row - 2] = measure->number;
        // The pointer stays valid while more symbols are added, since an unordered_map doesn't
        // move its elements when it grows. Another container might.
        units_[row - 2] = unit;
    }

    // Called after the last cell: only then it is known which unit the numbers without one have.
    void Convert()
    {
        const QarIZebMagnitude_var wanted = values_.type;
        // This has to precede the loop, which gives the numbers without symbol the unit of this
        // quantity. If the units in the column agree on none, the wanted type decides; without
        // either, such numbers stay as they were read.
        values_.quantity = FindQuantity();
        const QarIZebMagnitude_var& quantity = values_.quantity ? values_.quantity : wanted;
        for (std::size_t i = 0; i < units_.size(); ++i) {
            if (!units_[i]) continue;
            if (!units_[i]->unit && quantity) units_[i]->unit = quantity->Unit();
            const QarIZebUnit_var& unit = units_[i]->unit;
            if (!unit) continue;
            double& number = values_.numbers[i];
            // A number that measures something else than the type wants becomes NaN, so it can't
            // be mistaken for a value. Otherwise 5 in mm becomes 0.005.
            number = wanted && unit->Magnitude() != wanted ? none : unit->ConvertToMKS(number);
        }
    }

  private:
    // The unit of a number, which stands in its cell or in the column's name. One in both places is a mistake: then the
    // number has no known unit.
    struct Unit {
        Unit(const QarUnicodeString& ofCell, const QarUnicodeString& ofColumn)
            : hasSymbol(ofCell.GetLengthInChar() || ofColumn.GetLengthInChar())
        {
            const bool isTwice = ofCell.GetLengthInChar() && ofColumn.GetLengthInChar();
            // One of the two is empty here, so joining them gives the symbol that there is. With
            // both, the unit stays null while hasSymbol is true, and IsKnown says no.
            if (hasSymbol && !isTwice) unit = QarTypeRegistry::Get().FindUnit(ofCell + ofColumn);
        }
        bool IsKnown() const { return unit || !hasSymbol; }
        // Whether it is the first whole number in this unit, or the first other one.
        bool IsFirst(bool isWhole) { return !std::exchange(isWhole ? hasWhole : hasReal, true); }

        bool hasSymbol, hasWhole = false, hasReal = false;
        QarIZebUnit_var unit;
    };

    // As the type of whole numbers reads them.
    static bool IsWhole(const QarUnicodeString& text, double number)
    {
        using Limits = std::numeric_limits<int>;
        // A type may take "3" and refuse "3.5", so the two need separate samples. "3.0", "1e3" and
        // 3000000000, which is beyond int, don't count as whole.
        return number >= Limits::min() && number <= Limits::max() &&
               text.Units().find_first_of(u".eE") == text.Units().npos;
    }

    Unit& Find(const QarUnicodeString& symbol)
    {
        // The unit is built, and looked up in the registry, just when its symbol is new; later
        // cells with it share the same object.
        return byCell_.try_emplace(symbol, symbol, columnUnit_).first->second;
    }

    // What all units measure. Null for none, and for several.
    QarIZebMagnitude_var FindQuantity() const
    {
        // A known unit in the column's name decides alone. Otherwise cells in mm and cells in kg
        // together give null, while those without symbol have no say.
        if (const Unit column({}, columnUnit_); column.unit) return column.unit->Magnitude();
        QarIZebMagnitude_var quantity;
        for (const auto& [symbol, each] : byCell_) {
            if (!each.unit) continue;
            if (quantity && each.unit->Magnitude() != quantity) return NULL_var;
            quantity = each.unit->Magnitude();
        }
        return quantity;
    }

    const QarUnicodeString& columnUnit_;
    QarZebSheetValues& values_;
    std::vector<Unit*> units_;                          // of each number; null where there is none
    std::unordered_map<QarUnicodeString, Unit> byCell_; // by the symbol in the cell
    std::unordered_set<QarUnicodeString> others_;
};

// The first row whose text isn't of that type; 0 for none.
int FindOther(const std::vector<QarZebSheetValues::Sample>& samples, const QarIZebType_var& type)
{
    // Samples are added as the rows rise, so the first one refused also has the lowest row.
    const auto found = std::ranges::find_if(
        samples, [&](const auto& sample) { return !QarJuxServices::TypeIsCompliant(type, sample.text); });
    return found == samples.end() ? 0 : found->row;
}
} // namespace

double QarZebSheetValues::NumberOf(int configuration) const
{
    const bool isThere = configuration >= 1 && configuration <= std::ssize(numbers);
    return isThere && !std::isnan(numbers[configuration - 1]) ? numbers[configuration - 1] : 0;
}

// Asks about plain values and leaves out the defaults, which FindMisfit includes.
bool QarZebSheetValues::Fit(const QarIZebType_var& type) const { return !FindOther(samples, type); }

int QarZebSheetValues::FindMisfit() const
{
    // With 0 for none, the sum is the one row that was found: 0 and 4 give 4. When both are found,
    // 5 and 3 give 3.
    const int value = FindOther(samples, type), byDefault = FindOther(defaults, type);
    return value && byDefault ? std::min(value, byDefault) : value + byDefault;
}

const QarZebSheetValues& QarZebSheetColumns::ValuesOf(int column, const QarIZebType_var& type, QarZebSheet& sheet) const
{
    // One changed revision drops the values of all columns and types. A reference returned earlier
    // ends with that, so callers must not hold it across a change of the sheet.
    if (std::exchange(revision_, sheet.Revision()) != sheet.Revision()) values_.clear();
    const std::pair key(column, type ? type->Identity() : nullptr);
    const auto known = values_.find(key);
    return known == values_.end() ? values_.emplace(key, Read(column, type, sheet)).first->second : known->second;
}

QarZebSheetValues QarZebSheetColumns::Read(int column, const QarIZebType_var& type, QarZebSheet& sheet) const
{
    QarZebSheetValues values;
    values.type = type;
    const int rows = sheet.Rows();
    // Row 1 has the names, so row 2 goes to index 0, and an empty sheet gets no entries. What
    // isn't read as a number keeps its NaN.
    values.numbers.assign(std::max(rows - 1, 0), none);
    if (column > Size()) return values; // without name, without values
    const QarUnicodeString symbol = (*this)[column].UnitOfCells();
    // The reader refers to both the symbol and the values, so they are declared before it and must
    // outlive it.
    CellReader reader(symbol, values);
    for (int row = 2; row <= rows; ++row) {
        const QarZebCellText cell(sheet.CellAs(type, row, column));
        if (cell.IsPlainValue()) reader.Read(cell.value, row);
        values.areEmpty &= !cell.IsPlainValue();
        values.haveRanges |= cell.HasBounds();
        if (row == 2) values.isFirstOpen = !cell.value.GetLengthInChar();
        if (cell.HasLimits()) values.defaults.push_back({QarJuxServices::AddUnitExtension(cell.value, symbol), row});
    }
    reader.Convert();
    return values;
}
