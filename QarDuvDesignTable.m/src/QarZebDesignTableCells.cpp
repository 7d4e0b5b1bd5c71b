#include "QarZebDesignTable.h"

#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarJuxRecServices.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebDictionary.h"
#include "QarZebEquationContext.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"

#include <algorithm>

// Cells as values of their columns, and the type that these suggest.

namespace
{
bool IsInside(QarIZebSheet& sheet, int row, int column)
{
    return row >= 1 && column >= 1 && row <= sheet.Rows() && column <= sheet.Columns();
}

double Number(const QarUnicodeString& text)
{
    double number = 0;
    return QarJuxServices::IsNumerical(text, number) ? number : 0;
}
} // namespace

QarUnicodeString QarZebDesignTable::CellWithColumnType(int row, int column) const
{
    const QarZebSheetColumns& columns = Columns();
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet || !IsInside(*sheet, row, column) || column > columns.Size()) return {};
    const QarZebCellText cell(sheet->Cell(row, column));
    return cell.HasLimits() ? "" : QarJuxServices::AddUnitExtension(cell.value, columns[column].symbol);
}

const QarZebSheetValues* QarZebDesignTable::ValuesOf(int column) const
{
    const QarZebSheetColumns& columns = Columns();
    QarZebSheet* sheet = SheetObject();
    if (!sheet || column < 1 || column > sheet->Columns()) return nullptr;
    return &columns.ValuesOf(column, *sheet, sheet->Revision());
}

double QarZebDesignTable::CellAsDouble(int row, int column) const
{
    if (row == 1) return Number(CellWithColumnType(row, column));
    const auto* values = ValuesOf(column);
    const int configuration = row - 1;
    const bool isThere = values && configuration >= 1 && configuration <= std::ssize(values->numbers);
    return isThere ? values->numbers[configuration - 1] : 0;
}

QarZeb::Boolean QarZebDesignTable::IsANumericalColumn(int column) const
{
    const auto* values = ValuesOf(column);
    return values && values->areNumbers;
}

QarIZebType_var QarZebDesignTable::ColumnSupposedType(int column)
{
    const auto* values = ValuesOf(column);
    const QarZebDictionary& dictionary = *QarZebEquationContext::GetDictionary();
    const QarListValQarBaseUnknown_var* magnitudes = dictionary.Magnitudes();
    if (!values || !magnitudes) return NULL_var;
    const bool hasUnit = column <= columns_->Size() && (*columns_)[column].unit.GetLengthInChar();
    const QarIZebType_var text = QarParmDictionary::StringType;
    if (!values->areNumbers) {
        const bool areBooleans = !hasUnit && values->Fit(QarParmDictionary::BooleanType);
        return areBooleans ? QarParmDictionary::BooleanType : text;
    }
    if (hasUnit && values->areEmpty) {
        QarIZebType_var type;
        QarIZebUnit_var unit;
        return dictionary.FindUnit((*columns_)[column].symbol, type, unit) ? type : text;
    }
    if (!hasUnit)
        for (const QarIZebType_var& plain : {QarParmDictionary::IntegerType, QarParmDictionary::RealType})
            if (values->Fit(plain)) return plain;
    const auto fitting =
        std::ranges::find_if(*magnitudes, [&](const QarIZebType_var& type) { return values->Fit(type); });
    return fitting == magnitudes->end() ? QarIZebType_var() : QarIZebType_var(*fitting);
}

// As the user sees it

QarUnicodeString QarZebDesignTable::GetCellToShow(int row, int column)
{
    const QarUnicodeString text = CellWithColumnType(row, column);
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return text;
    const QarIZebParm_var parameter = ColumnParameter(column, nullptr);
    const QarIZebType_var type = parameter ? parameter->Type() : QarIZebType_var();
    const auto show = [&](const QarUnicodeString& value) {
        if (!value.GetLengthInChar()) return value;
        const QarIZebParm_var shown = QarParmDictionary::GetVolatileFactory()->CreateParm(type, "");
        shown->Valuate(value);
        return shown->Show();
    };
    if (text.GetLengthInChar()) {
        // Texts of older records were captured as they stand in the sheet.
        const bool isOldRecord = QarJuxRecServices::GetRecordVersion() < 1 && QarJuxRecServices::IsReplaying();
        if (isOldRecord) return text;
        QarJuxRecServices::SetRecordVersion(1);
        return type ? show(text) : text;
    }
    if (!IsInside(*sheet, row, column)) return {};
    const QarUnicodeString raw = sheet->Cell(row, column);
    const QarZebCellText cell(raw);
    if (!cell.HasLimits()) return raw;
    if (!type) return cell.value;
    const QarUnicodeString& symbol = Columns()[column].symbol;
    const auto showInUnit = [&](const QarUnicodeString& value) {
        return show(QarJuxServices::AddUnitExtension(value, symbol));
    };
    const QarUnicodeString low = showInUnit(cell.low), high = showInUnit(cell.high), value = showInUnit(cell.value);
    QarUnicodeString result;
    if (low.GetLengthInChar() || high.GetLengthInChar()) result = "[" + low + ";" + high + "]";
    return value.GetLengthInChar() ? result + "<" + value + ">" : result;
}
