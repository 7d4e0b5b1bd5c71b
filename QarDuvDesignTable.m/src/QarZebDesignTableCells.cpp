/*
 * Turns cells into values of their columns, derives the type that a column suggests, and prepares
 * a cell for display. PlainTypeOf picks the type to read a column with from the bound parameter,
 * and ValuesOf fetches the values for it; the numeric queries build on these two. Rows and columns
 * of the sheet count from 1 and row 1 is the header, while column values start after it.
 */
#include "QarZebDesignTable.h"

#include "QarErrorScope.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarJuxRecServices.h"
#include "QarJuxServices.h"
#include "QarParmDictionary.h"
#include "QarZebColumnBindings.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"

// Cells as values of their columns, and the type that these suggest.

namespace
{
bool IsInside(QarIZebSheet& sheet, int row, int column)
{
    return row >= 1 && column >= 1 && row <= sheet.Rows() && column <= sheet.Columns();
}

// Text that isn't a number counts as 0.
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
    // Gives an empty text outside the sheet and for columns beyond the named ones.
    if (!sheet || !IsInside(*sheet, row, column) || column > columns.Size()) return {};
    const QarZebCellText cell(SheetObject()->CellAs(PlainTypeOf(column), row, column), row == 1);
    // Cells with limits also give an empty text, on which GetCellToShow relies to reach its own
    // handling of limits.
    return cell.HasLimits() ? "" : QarJuxServices::AddUnitExtension(cell.value, columns[column].symbol);
}

QarIZebType_var QarZebDesignTable::PlainTypeOf(int column) const
{
    const QarZebSheetColumns& columns = Columns();
    const bool hasName = column >= 1 && column <= columns.Size();
    const QarZebColumnBinding* binding = hasName ? BindingOf(columns.Names()[column]) : nullptr;
    const QarIZebType_var type = binding ? binding->parameter->Type() : QarIZebType_var();
    // A magnitude is passed on only if its cells may be stored in another form; otherwise null, as
    // for an unbound column.
    return QarIZebMagnitude_var(type) && !QarZebSheet::MayBeStoredOtherwise(type) ? QarIZebType_var() : type;
}

const QarZebSheetValues* QarZebDesignTable::ValuesOf(int column, const QarIZebType_var& type) const
{
    const QarZebSheetColumns& columns = Columns();
    QarZebSheet* sheet = SheetObject();
    // Checked against the sheet and not the names, so a column without a name has values too.
    if (!sheet || column < 1 || column > sheet->Columns()) return nullptr;
    return &columns.ValuesOf(column, type, *sheet);
}

const QarZebSheetValues* QarZebDesignTable::ValuesOf(int column) const { return ValuesOf(column, PlainTypeOf(column)); }

// Magnitudes are read with the parameter's own type, other values with the type of the column.
const QarZebSheetValues* QarZebDesignTable::ValuesLike(const QarIZebParm_var& value, int column) const
{
    const QarIZebType_var type = value->Type();
    return QarIZebMagnitude_var(type) ? ValuesOf(column, type) : ValuesOf(column);
}

double QarZebDesignTable::CellAsDouble(int row, int column) const
{
    // The header isn't among the column's values, so its text is converted instead. Sheet row 4 is
    // value 3.
    if (row == 1) return Number(CellWithColumnType(row, column));
    const auto* values = ValuesOf(column);
    return values ? values->NumberOf(row - 1) : 0;
}

QarZeb::Boolean QarZebDesignTable::IsANumericalColumn(int column) const
{
    const auto* values = ValuesOf(column);
    return values && values->areNumbers;
}

QarIZebType_var QarZebDesignTable::ColumnSupposedType(int column)
{
    const auto* values = ValuesOf(column);
    if (!values) return NULL_var;
    if (values->areNumbers && values->quantity) return values->quantity;
    const bool hasUnit = column <= columns_->Size() && (*columns_)[column].unit.GetLengthInChar();
    // A unit without a common quantity leaves only text.
    if (hasUnit) return QarParmDictionary::StringType;
    // The first type that fits wins, so integer has to come before real, which would take whole
    // numbers as well.
    for (const QarIZebType_var& plain :
         {QarParmDictionary::IntegerType, QarParmDictionary::RealType, QarParmDictionary::BooleanType})
        if (values->Fit(plain)) return plain;
    return values->areNumbers ? QarIZebType_var() : QarParmDictionary::StringType; // null: several quantities
}

// As the user sees it

QarUnicodeString QarZebDesignTable::GetCellToShow(int row, int column)
{
    const QarUnicodeString text = CellWithColumnType(row, column);
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet || !IsInside(*sheet, row, column)) return text;
    const QarUnicodeString raw = sheet->Cell(row, column);
    if (row == 1) return raw;

    const QarIZebParm_var parameter = ColumnParameter(column, nullptr);
    const QarIZebType_var type = parameter ? parameter->Type() : QarIZebType_var();
    // Lets a temporary parameter of the bound type format the value. Errors are dropped, and a
    // refused value falls back to the given text.
    const auto show = [&](const QarUnicodeString& value, const QarUnicodeString& ifRefused) {
        const QarErrorScope errors(QarErrorScope::Forget);
        const QarIZebParm_var shown = QarParmDictionary::GetVolatileFactory()->CreateParm(type, "");
        shown->Valuate(value);
        return shown->IsSet() ? shown->Show() : ifRefused;
    };
    if (text.GetLengthInChar()) {
        // Texts of older records were captured as they stand in the sheet.
        const bool isOldRecord = QarJuxRecServices::GetRecordVersion() < 1 && QarJuxRecServices::IsReplaying();
        if (isOldRecord) return text;
        // A replay of this record then no longer takes the branch for older ones.
        QarJuxRecServices::SetRecordVersion(1);
        return type ? show(text, raw) : text;
    }
    // Reached when no text with a unit came back, as for a cell with limits.
    const QarZebCellText cell(raw);
    if (!cell.HasLimits()) return raw;
    // Without a bound parameter the limits aren't shown, just the value.
    if (!type) return cell.value;
    const QarUnicodeString& symbol = Columns()[column].symbol;
    const auto showPart = [&](const QarUnicodeString& part) {
        return part.GetLengthInChar() ? show(QarJuxServices::AddUnitExtension(part, symbol), part) : part;
    };
    const QarUnicodeString low = showPart(cell.low), high = showPart(cell.high), value = showPart(cell.value);
    QarUnicodeString result;
    // Limits 10 and 20 with the value 15 give "[10;20]<15>", apart from units; a missing limit
    // leaves its side empty, as in "[10;]".
    if (low.GetLengthInChar() || high.GetLengthInChar()) result = "[" + low + ";" + high + "]";
    return value.GetLengthInChar() ? result + "<" + value + ">" : result;
}
