#include "QarZebDesignTable.h"

#include "QarIParmManipulator.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebContext.h"
#include "QarZebDecodeValue.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebFindSlip.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebValueServices.h"

#include <algorithm>
#include <cmath>

// Whether a column can drive a parameter.

namespace
{
using Error = QarIDesignTable::DTError;

Error CheckUnit(const QarZebSheetColumns::Column& column, const QarIZebMagnitude_var& quantity)
{
    if (!column.unit.GetLengthInChar()) return Error::DTNoError;
    if (!quantity) return Error::DTUnitNotExpected;
    const QarListValQarBaseUnknown_var* units = quantity->Units();
    const auto isMeant = [&](const QarIZebUnit_var& unit) { return unit->Symbol() == column.symbol; };
    return !units || std::ranges::any_of(*units, isMeant) ? Error::DTNoError : Error::DTUnknownUnit;
}

// The first row whose value isn't among those that the parameter may take; 0 for none. Texts are compared as they stand
// in the cells, numbers in the type's own unit.
int FindForbidden(const QarIZebParm_var& parameter, QarZebSheet& sheet, int column, const std::vector<double>& numbers)
{
    constexpr double tolerance = 1e-8;

    const QarIZebType_var type = parameter->Type();
    const QarIParmManipulator_var limits = parameter->Manipulator();
    if (!limits || !limits->HasAuthorizedValues() || type->IsaKindOf(QarZebContext::EnumType)) return 0;
    const int rows = sheet.Rows();
    if (type->IsaKindOf(QarParmDictionary::StringType)) {
        QarListValQarUnicodeString allowed;
        limits->GetAuthorizedValues(allowed);
        for (int row = 2; allowed.Size() && row <= rows; ++row)
            if (!allowed.Locate(sheet.CellAs(type, row, column))) return row;
        return 0;
    }
    QarRawColldouble allowed;
    limits->GetAuthorizedValues(allowed);
    const auto isAllowed = [&](double number) {
        const double value = QarZebValueServices::MKSToModel(number, type);
        return std::ranges::any_of(
            allowed, [&](double each) { return QarZebValueServices::RelativeCompare(each, value, tolerance); });
    };
    for (int row = 2; allowed.Size() && row <= rows; ++row)
        if (!std::isnan(numbers[row - 2]) && !isAllowed(numbers[row - 2])) return row;
    return 0;
}
} // namespace

QarIDesignTable::DTError QarZebDesignTable::CheckType(const QarUnicodeString& name,
                                                      const QarIZebParm_var& parameter) const
{
    if (std::exchange(_CheckTypeDisabled, 0)) return DTNoError;
    const QarZebSheetColumns& columns = Columns();
    if (!parameter) return DTBadType;
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return DTNoSheet;
    const QarIZebType_var type = parameter->Type();
    if (type->IsaKindOf(QarParmDictionary::FeatureType)) return DTBadType;
    const int column = columns.Find(name);
    if (!column) return DTNoColumn;
    if (const DTError error = CheckUnit(columns[column], type)) return error;
    if (type == QarParmDictionary::StringType) return DTNoError;
    if (!ValuesOf(column, type)) return DTNoColumn; // the sheet was read again, and the columns weren't yet
    return FindMisfit(column, parameter) ? DTBadType : DTNoError;
}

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

QarUnicodeString QarZebDesignTable::WhyNotBound(DTError error, const QarUnicodeString& name,
                                                const QarIZebParm_var& parameter) const
{
    if (!error) return {};
    const int column = Columns().Find(name);
    const int row = error == DTBadType && parameter && column ? FindMisfit(column, parameter) : 0;
    if (row) return WhyNotTaken(row, column, parameter);
    const QarUnicodeString symbol = column ? Columns()[column].symbol : QarUnicodeString();
    const bool isOfUnit = error == DTUnknownUnit || error == DTUnitNotExpected;
    const bool isUnitMissing = isOfUnit && !QarTypeRegistry::Get().FindUnit(symbol);
    return isUnitMissing ? QarZebTellUnknownUnit(symbol) : QarDesignTableText(KeyOf(error), {symbol});
}

QarUnicodeString QarZebDesignTable::WhyNotTaken(int row, int column, const QarIZebParm_var& parameter) const
{
    const QarUnicodeString cell = SheetObject()->CellAs(parameter->Type(), row, column);
    double number = 0;
    QarIZebMagnitude_var quantity;
    const bool hasUnits =
        Columns()[column].unit.GetLengthInChar() && SUCCEEDED(QarZebDecodeValue(cell, number, quantity));
    const QarUnicodeString slip = hasUnits ? QarDesignTableText("UnitTwice") : QarZebFindSlip(parameter, cell);
    return QarDesignTableText("CellRefused", {cell, QarNumberText(row), slip});
}
