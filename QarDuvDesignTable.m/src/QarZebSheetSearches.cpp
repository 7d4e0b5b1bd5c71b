#include "QarDTEvaluators.h"
#include "QarIZebMKS.h"
#include "QarIZebMKSUnit.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebExprServices.h"
#include "QarZebOperatorUnits.h"
#include "QarZebSheetCall.h"
#include "QarZebSheetColumns.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>
#include <numeric>

// Searches through the values of a column or row.

namespace
{
using Arguments = QarListValQarBaseUnknown_var;

constexpr double farthest = 1e12; // what lies beyond isn't found

constexpr auto AreEqual = QarZebValueServices::AreEqual;

// Null, with a warning, for a column that holds anything else. Messages know the search by `label`.
const std::vector<double>* NumbersIn(const QarZebDesignTable& table, int column, const char* label)
{
    if (table.IsANumericalColumn(column)) return &table.ValuesOf(column)->numbers;
    QarZebSheetCallWarning("NumericalColumn", label, QarZebSheetCallText("NumericalColumnHd"));
    return nullptr;
}

void FindExtreme(const QarZebSheetCall& call, const char* label, double start, double (*choose)(double, double))
{
    call.Answer(2, [&](const QarZebDesignTable& table, const QarZebArguments& given) {
        const auto* numbers = NumbersIn(table, given.Integer(2), label);
        return numbers ? std::accumulate(numbers->begin(), numbers->end(), start, choose) : 0;
    });
}

// 0 when none is on that side.
void FindNearest(const QarZebSheetCall& call, const char* label, bool (*isOnSide)(double number, double wanted))
{
    call.Answer(3, [&](const QarZebDesignTable& table, const QarZebArguments& given) {
        const double wanted = given.Value(3)->AsReal();
        double nearest = 0, distance = farthest;
        const auto* numbers = NumbersIn(table, given.Integer(2), label);
        for (const double number : numbers ? *numbers : std::vector<double>()) {
            if (std::abs(number - wanted) >= distance) continue;
            if (!isOnSide(number, wanted) && !AreEqual(number, wanted)) continue;
            nearest = number;
            distance = std::abs(number - wanted);
        }
        return nearest;
    });
}

// Positions

// With its unit, also when it is computed.
QarIZebParm_var Sought(const QarZebSheetCall& call)
{
    const QarIZebParm_var value = QarZebArguments(call.arguments).Parameter(3);
    QarZebFindUnit(value, call.context);
    return QarZebExprServices::CopyOf(value, QarParmDictionary::GetVolatileFactory());
}

// The first configuration whose cell reads as the value; 0 for none.
int LocateIn(const QarZebDesignTable& table, QarIZebSheet& sheet, int column, const QarIZebParm_var& value)
{
    const QarUnicodeString unit = QarZebSheetColumns::Column(sheet.Cell(1, column)).symbol;
    const QarIZebType_var type = value->Type();
    const bool mayLackUnits = QarIZebMagnitude_var(type) && !unit.GetLengthInChar();
    if (!type->IsaReal() || mayLackUnits || !table.IsANumericalColumn(column)) {
        QarListValQarUnicodeString cells = *sheet.Column(column);
        cells.RemovePosition(1);
        return QarJuxServices::LocateByValue(&cells, value, unit);
    }
    // Numbers were read before, so that only cells with the same one are left to read.
    const std::vector<double>& numbers = table.ValuesOf(column)->numbers;
    const double wanted = value->Value()->AsReal();
    for (int i = 1; i <= std::ssize(numbers); ++i) {
        if (!AreEqual(numbers[i - 1], wanted)) continue;
        const QarListValQarUnicodeString cell = {sheet.Cell(i + 1, column)};
        if (QarJuxServices::LocateByValue(&cell, value, unit)) return i;
    }
    return 0;
}
} // namespace

void ColumnMaxEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindExtreme({"MaxInColumn", arguments, result, context}, "ColumnMax", -farthest, &std::fmax);
}

void ColumnMinEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindExtreme({"MinInColumn", arguments, result, context}, "ColumnMin", farthest, &std::fmin);
}

void ColumnCloserSupEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindNearest({"CloserValueSupInColumn", arguments, result, context}, "ColumnCloserSup",
                [](double number, double wanted) { return number >= wanted; });
}

void ColumnCloserInfEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    FindNearest({"CloserValueInfInColumn", arguments, result, context}, "ColumnCloserInf",
                [](double number, double wanted) { return number <= wanted; });
}

void LocateValueInColumnEv(Arguments* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebSheetCall call{"LocateInColumn", arguments, result, context};
    call.Answer(3, [&](const QarZebDesignTable& table, const QarZebArguments& given) -> std::optional<int> {
        const QarIZebSheet_var sheet = table.Sheet();
        if (!sheet) return std::nullopt;
        const int column = given.Integer(2);
        if (column >= 1 && column <= sheet->Columns()) return LocateIn(table, *sheet, column, Sought(call));
        QarZebSheetCallWarning("ColumnDontExist", QarNumberText(column), call.RelationName());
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
        if (row >= 1 && row <= sheet->Rows()) return QarJuxServices::LocateByValue(sheet->Row(row), Sought(call), "");
        QarZebSheetCallWarning("RowDontExist", QarNumberText(row), call.RelationName());
        return 0;
    });
}

// Units

// Null when only the run knows the table.
static QarIZebType_var TypeOfColumn(const QarZebSheetCall& call)
{
    const QarIDesignTable_var table = call.Table(0);
    return table ? table->ColumnSupposedType(QarZebArguments(call.arguments).Integer(2)) : QarIZebType_var();
}

QarZeb::Boolean CheckMagnitudeMinMax(Arguments* arguments, const QarIZebParm_var& result,
                                     const QarZebEvalContext* context)
{
    if (!arguments || !arguments->Size()) return QarZeb::False;
    const QarIZebMagnitude_var magnitude = TypeOfColumn({"", arguments, result, context});
    const QarIZebMKS_var measure = result;
    if (measure && magnitude) measure->SetMKS(magnitude->MKS());
    return QarZeb::True;
}

QarZeb::Boolean CheckMagnitudeCloserInfSup(Arguments* arguments, const QarIZebParm_var& result,
                                           const QarZebEvalContext* context)
{
    if (!CheckMagnitudeMinMax(arguments, result, context)) return QarZeb::False;
    const QarIZebType_var type = TypeOfColumn({"", arguments, result, context});
    const QarIZebMKS_var value = QarZebArguments(arguments).Parameter(3);
    if (!type || !value) return QarZeb::True;
    const QarIZebMKSUnit_var expected = (QarIZebMagnitude_var(type) ? type : QarParmDictionary::RealType)->MKS();
    return QarZebCheckUnit(value, expected, QarZebUnitAdvice::Counting, context);
}
