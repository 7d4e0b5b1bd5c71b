/*
 * Decides whether a column of the sheet can drive a parameter, and finds the words for the user
 * when it can't. CheckType compares the unit in the column's header with the parameter's type
 * first, and judges the cells after that through FindMisfit. It returns no more than an error
 * code, so WhyNotBound searches for the row again to quote the cell that doesn't fit. Values start
 * in row 2, which leaves 0 free to mean that no row was found.
 */
#include "QarZebDesignTable.h"

#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebDecodeValue.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebFindMeantUnit.h"
#include "QarZebFindSlip.h"
#include "QarZebParmLimits.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"

#include <algorithm>
#include <cmath>

// Whether a column can drive a parameter.

namespace
{
using Error = QarIDesignTable::DTError;

// A header without a unit fits whatever the type is. With one, the type must be a quantity that
// has a unit with the header's symbol; a quantity that gives no list of units is accepted.
Error CheckUnit(const QarZebSheetColumns::Column& column, const QarIZebMagnitude_var& quantity)
{
    if (!column.unit.GetLengthInChar()) return Error::DTNoError;
    if (!quantity) return Error::DTUnitNotExpected;
    const QarListValQarBaseUnknown_var* units = quantity->Units();
    const auto isMeant = [&](const QarIZebUnit_var& unit) { return unit->Symbol() == column.symbol; };
    return !units || std::ranges::any_of(*units, isMeant) ? Error::DTNoError : Error::DTUnknownUnit;
}

// The first row whose value isn't among those that the parameter may take; 0 for none. A default value is judged when
// its row is chosen.
int FindForbidden(const QarIZebParm_var& parameter, QarZebSheet& sheet, int column, const std::vector<double>& numbers)
{
    const QarIZebType_var type = parameter->Type();
    QarZebParmLimits limits = QarZebParmLimits::Of(parameter->Manipulator());
    if (!limits.HasAuthorized() || type->IsaKindOf(QarZebContext::EnumType)) return 0;
    limits.hasLow = limits.hasHigh = 0; // the sheet may give another range
    const bool isText = type->IsaKindOf(QarParmDictionary::StringType);
    const auto isAllowed = [&](int row) {
        if (isText) return limits.Allow(QarZebInst(sheet.CellAs(type, row, column)));
        // The numbers begin with row 2, so row 2 is at index 0. NaN passes here, as there is no
        // number to compare with the authorized ones.
        const double number = numbers[row - 2];
        return std::isnan(number) || limits.Allow(type, number);
    };
    for (int row = 2, last = sheet.Rows(); row <= last; ++row)
        if (!isAllowed(row)) return row;
    return 0;
}
} // namespace

QarIDesignTable::DTError QarZebDesignTable::CheckType(const QarUnicodeString& name,
                                                      const QarIZebParm_var& parameter) const
{
    // The flag holds for one call: reading it also clears it, so the next call checks again.
    if (std::exchange(_CheckTypeDisabled, 0)) return DTNoError;
    const QarZebSheetColumns& columns = Columns();
    if (!parameter) return DTBadType;
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return DTNoSheet;
    const QarIZebType_var type = parameter->Type();
    if (type->IsaKindOf(QarParmDictionary::FeatureType)) return DTBadType;
    const int column = columns.Find(name);
    if (!column) return DTNoColumn;
    // This works because DTNoError is 0: only a real error ends the check here.
    if (const DTError error = CheckUnit(columns[column], type)) return error;
    // Leaves before the cells are judged. The comparison is exact, so another type that is a kind
    // of string goes on to FindMisfit.
    if (type == QarParmDictionary::StringType) return DTNoError;
    if (!ValuesOf(column, type)) return DTNoColumn; // the sheet was read again, and the columns weren't yet
    return FindMisfit(column, parameter) ? DTBadType : DTNoError;
}

// Gives the row of a cell that doesn't fit the type, and looks for values that aren't authorized
// only when there is no such row. It is 0 too when the values can't be had, so CheckType tests for
// that itself beforehand.
int QarZebDesignTable::FindMisfit(int column, const QarIZebParm_var& parameter) const
{
    const QarZebSheetValues* values = ValuesOf(column, parameter->Type());
    if (!values) return 0;
    const int row = values->FindMisfit();
    return row ? row : FindForbidden(parameter, *SheetObject(), column, values->numbers);
}

// Why not

static const char* KeyOf(QarIDesignTable::DTError error)
{
    switch (error) {
    case QarIDesignTable::DTUnknownUnit:
        return "OtherUnit";
    case QarIDesignTable::DTUnitNotExpected:
        return "UnitNotExpected";
    case QarIDesignTable::DTNoColumn:
        return "ColumnMissing";
    case QarIDesignTable::DTColumnBound:
        return "ColumnBound";
    case QarIDesignTable::DTParameterBound:
        return "ParameterBound";
    default:
        return "ParameterRefused";
    }
}

// With the two errors about units, a symbol that the registry doesn't know is explained as
// unknown, whichever of the two it is. A known "%" above a parameter that takes no unit gets a
// text of its own.
static QarUnicodeString TextOf(QarIDesignTable::DTError error, const QarUnicodeString& symbol)
{
    const bool isOfUnit = error == QarIDesignTable::DTUnknownUnit || error == QarIDesignTable::DTUnitNotExpected;
    if (isOfUnit && !QarTypeRegistry::Get().FindUnit(symbol)) return QarZebTellUnknownUnit(symbol);
    const bool isShare = error == QarIDesignTable::DTUnitNotExpected && symbol == "%";
    return QarDesignTableText(isShare ? "ShareNotExpected" : KeyOf(error), {symbol});
}

// The column is made from the header's text alone, so a header can be tried that isn't in the
// sheet. The parameter must not be null. An empty text means that the unit fits.
QarUnicodeString QarZebDesignTable::WhyNotNamed(const QarUnicodeString& header, const QarIZebParm_var& parameter)
{
    const QarZebSheetColumns::Column column(header);
    const DTError error = CheckUnit(column, parameter->Type());
    return error ? TextOf(error, column.symbol) : QarUnicodeString();
}

// The most exact reason wins: the cell that doesn't fit, then a column with a similar meaning for
// a missing name, then the general text of the error. WhyNotTaken may call back, but with an error
// about units and never with DTBadType, so the two can't call each other endlessly.
QarUnicodeString QarZebDesignTable::WhyNotBound(DTError error, const QarUnicodeString& name,
                                                const QarIZebParm_var& parameter) const
{
    if (!error) return {};
    const int column = Columns().Find(name);
    const int row = error == DTBadType && parameter && column ? FindMisfit(column, parameter) : 0;
    if (row) return WhyNotTaken(row, column, parameter);
    const QarUnicodeString meant = error == DTNoColumn ? MeantColumn(name) : QarUnicodeString();
    if (meant.GetLengthInChar()) return QarDesignTableText("OtherColumn", {meant});
    return TextOf(error, column ? Columns()[column].symbol : QarUnicodeString());
}

static QarUnicodeString FindSlipInCell(const QarUnicodeString& cell, const QarZebSheetColumns::Column& column,
                                       const QarIZebParm_var& parameter)
{
    const QarIZebUnit_var unit = QarZebReadUnit(cell);
    if (unit && parameter->Type()->IsaReal()) { // as in a row of units
        // A cell that holds just a unit is tried as part of the header: "mm" in the column "Width"
        // gives "Width (mm)". If that header would be refused too, the user gets the reason
        // instead of the advice to write it.
        const QarUnicodeString header = column.name + " (" + unit->Symbol() + ")",
                               reason = QarZebDesignTable::WhyNotNamed(header, parameter);
        return reason.GetLengthInChar() ? "; " + reason : QarDesignTableText("UnitAlone", {header});
    }
    double number = 0;
    QarIZebMagnitude_var quantity;
    // The header has a unit already, so a cell that can be decoded with its own unit names it
    // twice. The number and the quantity themselves aren't used.
    const bool hasUnits = column.unit.GetLengthInChar() && SUCCEEDED(QarZebDecodeValue(cell, number, quantity));
    const QarUnicodeString symbol = column.UnitOfCells();
    return hasUnits ? QarDesignTableText("UnitTwice")
                    : QarZebFindSlip(parameter, cell,
                                     symbol.GetLengthInChar() ? QarTypeRegistry::Get().FindUnit(symbol) : NULL_var);
}

QarUnicodeString QarZebDesignTable::WhyNotTaken(int row, int column, const QarIZebParm_var& parameter) const
{
    // The unit concerns the whole column, so it is reported before the single cell is blamed.
    if (const DTError error = CheckUnit(Columns()[column], parameter->Type()))
        return WhyNotBound(error, Columns()[column].name, parameter);
    const QarUnicodeString cell = QarZebCellText(SheetObject()->CellAs(parameter->Type(), row, column)).value;
    return QarDesignTableText("CellRefused",
                              {cell, QarNumberText(row), FindSlipInCell(cell, Columns()[column], parameter)});
}
