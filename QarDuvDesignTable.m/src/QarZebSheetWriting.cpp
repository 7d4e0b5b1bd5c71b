/*
 * Evaluates SetCell, which writes a value as text into a cell of a sheet's file. SetCellEv first
 * checks arguments, rights and indices, then locks the folder and makes sure that the copy in
 * memory matches the file. Under that lock it refuses numbers that would lose their unit, skips a
 * cell that already has the text, and writes. The sheet is read again after the relation has been
 * evaluated, so several writes in one relation share one reading. Obstacles are reported as
 * delayed messages under the relation's name.
 */
#include "QarDTEvaluators.h"
#include "QarFiles.h"
#include "QarIZebUnit.h"
#include "QarSheetEvaluatorListener.h"
#include "QarTypeRegistry.h"
#include "QarZebFctExpr.h"
#include "QarZebOperatorUnits.h"
#include "QarZebSheet.h"
#include "QarZebSheetCall.h"
#include "QarZebSheetColumns.h"
#include "QarZebSourceText.h"
#include "QarZebValueServices.h"

// Writing a cell of a sheet from a text.

namespace
{
void Tell(const QarZebSheetCall& call, const char* key, std::initializer_list<QarUnicodeString> parameters = {})
{
    QarZebValueServices::AddDelayedMessage(NULL_var, call.RelationName(), QarZebSheetCallText(key, parameters),
                                           QarZebSheetCallText("SheetKOHd"), "E", 0, "", 0, 0);
}

void TellUnwritable(const QarZebSheetCall& call, QarIZebSheet& sheet)
{
    const QarUnicodeString path = sheet.GetSourceFilePath();
    QarUnicodeString realPath;
    QarGetRealPath(path, realPath);
    // If the real path can't be found, the path is shown as the sheet has it.
    Tell(call, "SheetKO", {realPath.GetLengthInChar() ? realPath : path});
}

// Whether nothing is in the way; the user is told what is.
bool MayWrite(const QarZebSheetCall& call, QarIZebSheet& sheet, int row, int column)
{
    const QarISpecObject_var feature = &sheet, owner = feature ? feature->GetFather() : QarISpecObject_var();
    const QarIZebRelation_var table = owner;
    auto& implementation = *QarCast<QarZebSheet>(sheet.GetImpl());
    // A file that the sheet has no right to read isn't reported as unwritable here; it goes on to
    // the question of rights at the end.
    if (sheet.GetSourceStatus() != QarIZebSheet::SourceWritable && !implementation.IsKeptFromFile())
        TellUnwritable(call, sheet);
    else if (row < 1 || column < 1)
        Tell(call, "SheetBadIndex");
    else if (table && table->IsActivated())
        Tell(call, "DTNotDeactivated");
    else
        return (table || !owner) && implementation.MayWrite();
    return false;
}

// What the cell measures that an argument copies: CellAsReal gives metres and radians as plain numbers. Null for any
// other text, such as a product, which may convert the number.
QarIZebMagnitude_var QuantityOfCopy(const QarZebSheetCall& call, int position)
{
    const QarIZebTerm_var written =
        QarZebOperandWith(QarZebArguments(call.arguments).Parameter(position), call.context);
    // Only an argument that consists of the bare call passes. Its operands are evaluated and put
    // into a list of their own, so that a second call object can look up the column that the
    // number was copied from.
    const QarZebFctExpr* copy = written ? written->Node().AsCall() : nullptr;
    if (!copy || copy->Name() != "CellAsReal") return NULL_var;
    QarListValQarBaseUnknown_var arguments;
    for (int i = 0; i < copy->SubExpressions()->Size(); ++i) arguments.Append(copy->Operand(i).Result());
    const QarZebSheetCall cell{"CellAsReal", &arguments, call.result, call.context};
    const QarZebSheetValues* column = cell.CellsIn(QarZebArguments(&arguments).Integer(3));
    return column ? column->quantity : QarIZebMagnitude_var();
}

// The unit of a bare number in that column. Null for a plain number.
QarIZebUnit_var UnitOfNumbers(const QarIDesignTable_var& table, int column, const QarUnicodeString& symbol)
{
    // The unit in the column's name goes first, then that of the parameter tied to the column, and
    // last the quantity found in its cells.
    if (symbol.GetLengthInChar()) return QarTypeRegistry::Get().FindUnit(symbol);
    const QarIZebParm_var parameter = table ? table->ColumnParameter(column, nullptr) : QarIZebParm_var();
    if (const QarIZebMagnitude_var quantity = parameter ? parameter->Type() : QarIZebType_var())
        return quantity->Unit();
    const auto* cells = table ? QarCast<QarZebDesignTable>(table->GetImpl())->ValuesOf(column) : nullptr;
    return cells && cells->quantity ? cells->quantity->Unit() : QarIZebUnit_var();
}

// Whether a number of CellAsReal would become another value in the cell. The user is told how to write it.
bool LosesUnit(const QarZebSheetCall& call, int position, const QarIDesignTable_var& table, int column,
               const QarUnicodeString& symbol)
{
    const QarIZebMagnitude_var quantity = QuantityOfCopy(call, position);
    const QarIZebUnit_var unit = quantity ? UnitOfNumbers(table, column, symbol) : QarIZebUnit_var();
    // Without a unit, or with one of another quantity, there is no conversion that could go wrong.
    if (!unit || !(unit->Magnitude() == quantity)) return false;
    const QarIZebParm_var value = QarZebArguments(call.arguments).Parameter(position);
    const double number = value->Value()->AsReal();
    // A length of 0.005 m, written bare into a column in mm, would be read as 0.005 mm, that is
    // 0.000005 m, so the unit is lost. In a column in m, or for 0, the conversion changes nothing
    // and the number may be written.
    if (QarZebValueServices::AreEqual(unit->ConvertToMKS(number), number)) return false;
    // The operand exists, as QuantityOfCopy has already found it. The suggested text puts a zero
    // with a unit in front, as in "0m + ...", which makes the sum a quantity.
    QarZebTerm& written = QarZebOperandWith(value, call.context)->Node();
    Tell(call, "CellWithoutUnit",
         {"0" + quantity->Unit()->Symbol() + " + " + QarZebTypedSourceOf(written, call.context)});
    return true;
}

// The sheet is read again once the relation has been evaluated; at once without relation.
void RefreshLater(const QarIZebRelation_var& relation, const QarIZebSheet_var& sheet)
{
    auto* implementation = relation ? QarCast<QarZebRelation>(relation->GetImpl()) : nullptr;
    if (!implementation) return QarSheetEvaluatorListener::Refresh(sheet);
    // A relation that sets ten cells of one sheet needs only one listener.
    if (QarSheetEvaluatorListener::IsWaiting(relation, sheet)) return;
    implementation->AddListener(QarGive(QarMake<QarSheetEvaluatorListener>(relation, sheet)));
}
} // namespace

void SetCellEv(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result, const QarZebEvalContext* context)
{
    const QarZebSheetCall call{"SetCell", arguments, result, context};
    const QarZebArguments given(arguments);
    const QarIZebSheet_var sheet = given.Object(1);
    if (!sheet || arguments->Size() != 4 || !context) return;
    if (QarDuvEvalUnsetError::Generate(arguments, context, call.function)) return;
    const QarIDesignTable_var table = call.Table(1);
    // Loaded before the checks, which ask the table for its state.
    if (table) QarCast<QarZebDesignTable>(table->GetImpl())->Load();
    const int row = given.Integer(2), column = given.Integer(3);
    if (!MayWrite(call, *sheet, row, column)) return;

    const QarUnicodeString path = sheet->GetSourceFilePath();
    // True if an earlier write to this file hasn't been read back yet. The copy is then expected
    // to be behind the file, so the lock is taken without following, and the copy isn't used to
    // decide that a cell is unchanged.
    const bool isToBeRead = QarSheetEvaluatorListener::IsWaitingFor(path);
    auto* implementation = QarCast<QarZebSheet>(sheet->GetImpl());
    QarFolderLock folder = isToBeRead
                               ? QarFolderLock(path)
                               : implementation->LockOnceFollowed([&] { QarSheetEvaluatorListener::Read(sheet); });
    if (!sheet->Rows() || !sheet->Columns()) sheet->UpdateLocalCopy(0, 0);
    const bool hasColumn = column <= sheet->Columns();
    const QarUnicodeString symbol = implementation->UnitOfName(row, column);
    // Row 1 holds names, which have no unit to lose.
    if (row > 1 && LosesUnit(call, 4, table, column, symbol)) return;
    QarZebFindUnit(given.Parameter(4), context);
    const QarUnicodeString text = QarZebCellText::Of(given.Parameter(4), symbol);
    const bool isCellKnown = hasColumn && row <= sheet->Rows() && !isToBeRead;
    const QarIZebType_var type = given.Parameter(4)->Type();
    // An equal text leaves the file untouched, so it doesn't get a new date for nothing.
    if (isCellKnown && implementation->CellAs(type, row, column) == text) return;
    // Only a filled cell below the last row can make the table grow. The row is refused if it
    // would join the table to cells that stand further down.
    const bool mayGrow = hasColumn && row > sheet->Rows() && text.GetLengthInChar();
    if (mayGrow && implementation->LeadsToOthers(row)) return Tell(call, "RowLeadsToOthers", {QarNumberText(row)});
    if (!implementation->SetTypedCell(row, column, text, type, QarZeb::True, QarZeb::True))
        TellUnwritable(call, *sheet);
    // Released before the refresh, which reads the file at once when there is no relation. The
    // early returns above release it by leaving the function.
    folder = {};
    RefreshLater(context->Relation(), sheet);
}
