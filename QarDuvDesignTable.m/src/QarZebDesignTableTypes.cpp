#include "QarZebDesignTable.h"

#include "QarIParmManipulator.h"
#include "QarIZebMagnitude.h"
#include "QarIZebUnit.h"
#include "QarParmDictionary.h"
#include "QarZebContext.h"
#include "QarZebSheetColumns.h"
#include "QarZebValueServices.h"

#include <algorithm>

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

// Texts are compared as they stand in the cells, numbers in the type's own unit.
bool AreAuthorized(const QarIZebParm_var& parameter, QarIZebSheet& sheet, int column,
                   const std::vector<double>& numbers)
{
    constexpr double tolerance = 1e-8;

    const QarIZebType_var type = parameter->Type();
    const QarIParmManipulator_var limits = parameter->Manipulator();
    if (!limits || !limits->HasAuthorizedValues() || type->IsaKindOf(QarZebContext::EnumType)) return true;
    const QarListValQarUnicodeString& cells = *sheet.Column(column);
    if (type->IsaKindOf(QarParmDictionary::StringType)) {
        QarListValQarUnicodeString allowed;
        limits->GetAuthorizedValues(allowed);
        for (int row = 2; allowed.Size() && row <= cells.Size(); ++row)
            if (!allowed.Locate(cells[row])) return false;
        return true;
    }
    QarRawColldouble allowed;
    limits->GetAuthorizedValues(allowed);
    const auto isAllowed = [&](double number) {
        const double value = QarZebValueServices::MKSToModel(number, type);
        return std::ranges::any_of(
            allowed, [&](double each) { return QarZebValueServices::RelativeCompare(each, value, tolerance); });
    };
    for (int row = 2; allowed.Size() && row <= cells.Size(); ++row)
        if (QarZebCellText(cells[row]).IsPlainValue() && !isAllowed(numbers[row - 2])) return false;
    return true;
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
    const QarZebSheetValues* values = ValuesOf(column);
    if (!values) return DTNoColumn; // the sheet was read again, and the columns weren't yet
    const bool fits =
        values->Fit(type) && values->DefaultsFit(type) && AreAuthorized(parameter, *sheet, column, values->numbers);
    return fits ? DTNoError : DTBadType;
}
