/*
 * Answers searches through the values of a design table: the largest or smallest number of a
 * column, the nearest number on one side of a wanted one, and the position of a value in a column
 * or row. The evaluators wrap their arguments in a QarZebSheetCall and hand its Answer a lambda
 * that computes the result from the table. Extremes and nearest numbers work on the parsed numbers
 * of the column, while positions fall back on the texts of the cells where numbers don't fit. The
 * CheckMagnitude functions deal with units: that of the result and that of the wanted value.
 */
#include "QarDTEvaluators.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebSheet.h"
#include "QarZebSheetCall.h"
#include "QarZebSheetColumns.h"
#include "QarZebSourceText.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

// Searches through the values of a column or row.

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

constexpr double farthest = 1e12; // what lies beyond isn't found

constexpr auto AreEqual = QarZebValueServices::AreEqual;

void TellMissingColumn(const QarZebSheetCall& call, int column)
{
    QarZebSheetCallWarning("ColumnDontExist", QarNumberText(column), call.RelationName());
}

// Null, with a warning, for a column that is missing, has no numbers, or holds anything else, too. The warning knows
// the search by `label`.
const std::vector<double>* NumbersIn(const QarZebSheetCall& call, const QarZebDesignTable& table, int column,
                                     const char* label)
{
    const QarZebSheetValues* values = table.ValuesOf(column);
    // The returned pointer leads into what ValuesOf gave, so it may be used only as long as those
    // values live. A column whose cells are all empty counts as one without numbers.
    if (values && values->areNumbers && !values->areEmpty) return &values->numbers;
    if (values)
        QarZebSheetCallWarning("NumericalColumn", label, QarZebSheetCallText("NumericalColumnHd"));
    else
        TellMissingColumn(call, column);
    return nullptr;
}

// `choose` prefers any number to NaN.
void FindExtreme(const QarZebSheetCall& call, const char* label, double (*choose)(double, double))
{
    // NaN is the start value because fmax and fmin return the other operand when one is NaN. Cells
    // NaN, 3, 5 give NaN, 3, 5 in turn with fmax, so empty cells don't count. If nothing but NaN
    // is there, the result stays NaN, whereas a refused column gives 0.
    constexpr double none = std::numeric_limits<double>::quiet_NaN();
    call.Answer(2, [&](const QarZebDesignTable& table, const QarZebArguments& given) {
        const auto* numbers = NumbersIn(call, table, given.Integer(2), label);
        return numbers ? std::accumulate(numbers->begin(), numbers->end(), none, choose) : 0;
    });
}

// A formula that gives the number itself can't see that there is none. Tells so by the message, or takes that back.
void TellWhetherFound(const QarZebSheetCall& call, bool isFound, const char* message)
{
    const QarZebRelation_var relation = call.context->Relation();
    // Outside an evaluation, or when the call isn't the whole text, nothing is told and nothing is
    // taken back.
    if (!relation || !relation->IsBeingEvaluated() || !QarZebIsWholeText(call.context)) return;
    const QarUnicodeString column = QarNumberText(QarZebArguments(call.arguments).Integer(2)),
                           text = isFound ? "" : QarZebSheetCallText(message, {column, call.WithUnit(3)->Show()});
    QarZebValueServices::AddDelayedMessage(NULL_var, call.RelationName(), text, QarZebSheetCallText("NoNearestValueHd"),
                                           "W", 1, "NoNearestValue", relation, isFound);
}

// The number nearest to the wanted one, on one side of it; 0 when there is none.
void FindNearest(const QarZebSheetCall& call, const char* label, const char* noneMessage,
                 bool (*isOnSide)(double number, double wanted))
{
    call.Answer(3, [&](const QarZebDesignTable& table, const QarZebArguments& given) {
        const auto* numbers = NumbersIn(call, table, given.Integer(2), label);
        if (!numbers) return 0.0;
        const double wanted = given.Value(3)->AsReal();
        std::optional<double> nearest;
        double distance = farthest;
        for (const double number : *numbers) {
            // The comparison is negated because each comparison with NaN is false. Being strict,
            // it also keeps the first of two equally near numbers and drops one that is exactly
            // `farthest` away. For 2, 5, 9 and 6 wanted on the lower side, 2 is taken at distance
            // 4, 5 replaces it at distance 1, and 9 fails at distance 3.
            if (!(std::abs(number - wanted) < distance)) continue; // also skips empty cells, which are NaN
            if (!isOnSide(number, wanted)) continue;
            nearest = number;
            distance = std::abs(number - wanted);
        }
        // Needed on success as well, since a message from an earlier evaluation must go once a
        // number is found. A 0 that stands in the column looks the same as the 0 for "none", so
        // the message alone tells them apart.
        TellWhetherFound(call, nearest.has_value(), noneMessage);
        return nearest.value_or(0);
    });
}

// Positions

// A quantity is compared with what each cell holds in the unit of its column, anything else with the text of the cell.
int LocateInRow(QarZebSheet& sheet, int row, const QarIZebParm_var& value)
{
    // The wanted value's type decides how each cell is turned into text. Columns of one row can
    // have different units, so a quantity gets the unit appended cell by cell: 5 in a column in mm
    // must not match 5 in a column in m.
    const QarIZebType_var type = value->Type();
    const bool isQuantity = !!QarIZebMagnitude_var(type);
    QarListValQarUnicodeString cells;
    for (int column = 1, last = sheet.Columns(); column <= last; ++column) {
        const QarUnicodeString cell = sheet.CellAs(type, row, column);
        cells.Append(isQuantity ? QarJuxServices::AddUnitExtension(cell, sheet.UnitOfName(row, column)) : cell);
    }
    // The unit is left empty here because the texts already carry theirs. The cells were collected
    // from column 1 on, so the position found is the column number.
    return QarJuxServices::LocateByValue(&cells, value, "");
}
} // namespace

void ColumnMaxEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindExtreme({"MaxInColumn", arguments, result, context}, "ColumnMax", &std::fmax);
}

void ColumnMinEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindExtreme({"MinInColumn", arguments, result, context}, "ColumnMin", &std::fmin);
}

void ColumnCloserSupEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    // Swapping the operands turns "not greater" into "not smaller". An equal number thus counts
    // for this search as well as for the one below.
    FindNearest({"CloserValueSupInColumn", arguments, result, context}, "ColumnCloserSup", "NoLargerValue",
                [](double number, double wanted) { return QarZebValueServices::IsNotGreater(wanted, number); });
}

void ColumnCloserInfEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindNearest({"CloserValueInfInColumn", arguments, result, context}, "ColumnCloserInf", "NoSmallerValue",
                &QarZebValueServices::IsNotGreater);
}

bool QarZebDesignTable::ComparesNumbers(const QarIZebParm_var& value, int column) const
{
    const QarIZebType_var type = value->Type();
    // A quantity is compared by number in each case, a plain real only if the cells can't be
    // codes, whose spelling matters. For a plain real the column must have values, since the
    // result of ValuesOf is used untested.
    return type->IsaReal() && (QarIZebMagnitude_var(type) || !ValuesOf(column)->MayBeCodes());
}

int QarZebDesignTable::FindConfiguration(int column, const QarIZebParm_var& value, int first) const
{
    const QarIZebType_var type = value->Type();
    if (ComparesNumbers(value, column)) {
        // Configuration i has its number at index i - 1. The search starts at `first` and returns
        // the first match, so a caller can go on behind an earlier match by passing a higher
        // `first`.
        const std::vector<double>& numbers = ValuesLike(value, column)->numbers;
        const double wanted = value->Value()->AsReal();
        for (int i = first; i <= static_cast<int>(numbers.size()); ++i)
            if (AreEqual(numbers[i - 1], wanted)) return i;
        return 0;
    }
    QarZebSheet& sheet = *SheetObject();
    QarListValQarUnicodeString cells;
    // Row 1 holds the names, so configuration i stands in row i + 1. With `first` 3 the list
    // begins at row 4. A match at place 2 is then row 5, and 3 + 2 - 1 gives configuration 4.
    for (int row = first + 1, last = sheet.Rows(); row <= last; ++row) cells.Append(sheet.CellAs(type, row, column));
    const int place = QarJuxServices::LocateByValue(&cells, value, sheet.UnitOfName(2, column));
    return place ? first + place - 1 : 0;
}

void LocateValueInColumnEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebSheetCall call{"LocateInColumn", arguments, result, context};
    call.Answer(3, [&](const QarZebDesignTable& table, const QarZebArguments& given) -> std::optional<int> {
        const QarIZebSheet_var sheet = table.Sheet();
        // No value means that there is no sheet to search, which differs from the 0 for a value
        // that isn't found or a column that doesn't exist.
        if (!sheet) return std::nullopt;
        const int column = given.Integer(2);
        // The range is tested before the search because FindConfiguration relies on an existing
        // column.
        if (column >= 1 && column <= sheet->Columns()) return table.FindConfiguration(column, call.WithUnit(3));
        TellMissingColumn(call, column);
        return 0;
    });
}

void LocateValueInRowEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebSheetCall call{"LocateInRow", arguments, result, context};
    call.Answer(3, [&](const QarZebDesignTable& table, const QarZebArguments& given) -> std::optional<int> {
        const QarIZebSheet_var sheet = table.Sheet();
        if (!sheet) return std::nullopt;
        const int row = given.Integer(2);
        // Rows count from 1 with the row of names included, unlike the configurations that the
        // search in a column returns.
        if (row >= 1 && row <= sheet->Rows())
            return LocateInRow(*QarCast<QarZebSheet>(sheet->GetImpl()), row, call.WithUnit(3));
        QarZebSheetCallWarning("RowDontExist", QarNumberText(row), call.RelationName());
        return 0;
    });
}

// Units

// The result has the unit of the column, also where that is a plain number. Without cells, it may become any.
QarZeb::Boolean CheckMagnitudeMinMax(Arguments* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context)
{
    // Has to come first, as the second argument is read right below.
    if (!arguments || !arguments->Size()) return QarZeb::False;
    const QarZebSheetCall call{"", arguments, result, context};
    const int column = QarZebArguments(arguments).Integer(2);
    const QarIZebType_var type = call.TypeOfColumn(column);
    // A plain real column passes its unit on only if it has filled cells; otherwise the result
    // keeps the unit it has.
    const bool isMeasured = type && type->IsaReal() && (QarIZebMagnitude_var(type) || !call.CellsIn(column)->areEmpty);
    const QarIZebMKS_var measure = result;
    if (measure && isMeasured) measure->SetMKS(type->MKS());
    return QarZeb::True;
}

QarZeb::Boolean CheckMagnitudeCloserInfSup(Arguments* arguments, const QarIZebParm_var& result,
                                           const QarZebEvalContext* context)
{
    // The nearest number comes from the column, so the result gets its unit just as for the
    // extremes. This call also stops a missing argument list before it is read below.
    if (!CheckMagnitudeMinMax(arguments, result, context)) return QarZeb::False;
    const QarZebSheetCall call{"", arguments, result, context};
    const QarIZebType_var type = call.TypeOfColumn(QarZebArguments(arguments).Integer(2));
    // A column of plain numbers asks for a plain real as the wanted value, whatever its own type
    // is. A measured column asks for its own quantity.
    const bool isPlain = type && !QarIZebMagnitude_var(type);
    return call.HasUnitOf(isPlain ? QarParmDictionary::RealType : type, 3);
}

QarZeb::Boolean CheckMagnitudeLocate(Arguments* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context)
{
    const QarZebSheetCall call{"", arguments, result, context};
    // The result is a position, so no unit is set on it here; the wanted value is what gets
    // compared with the column.
    return call.HasUnitOfColumn(QarZebArguments(arguments).Integer(2), 3, false);
}
