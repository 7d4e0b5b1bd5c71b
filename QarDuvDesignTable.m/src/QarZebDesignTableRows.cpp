/*
 * Puts values and names of parameters into the sheet of a design table as a new row, as the row of
 * column names, or as one more column. A new row is put together from the bindings, checked,
 * written as a whole or cell by cell, and then followed by the table itself and by others that use
 * the sheet. Rows may come in series over several calls, which share the number of the last
 * written row and a folder lock, so the calls of a series have to be marked as first and last.
 */
#include "QarZebDesignTable.h"

#include "QarIZebInst.h"
#include "QarIZebMagnitude.h"
#include "QarIZebParmFactory.h"
#include "QarIZebUnit.h"
#include "QarOneChange.h"
#include "QarParmDictionary.h"
#include "QarUserStop.h"
#include "QarZebColumnBindings.h"
#include "QarZebContext.h"
#include "QarZebDesignTableTexts.h"
#include "QarZebSheet.h"
#include "QarZebSheetColumns.h"
#include "QarZebTableFile.h"
#include "QarZebTextSheet.h"

#include <algorithm>
#include <unordered_map>

// Writing the sheet from the values of parameters.

namespace
{
// Gives an empty handle for a type without dimension, which the caller tests before it asks for a
// unit.
QarIZebMagnitude_var QuantityOf(const QarIZebParm_var& parameter)
{
    return parameter->Type()->IsaKindOf(QarZebContext::DimensionType) ? QarIZebMagnitude_var(parameter->Type())
                                                                      : QarIZebMagnitude_var();
}

// Name and unit: "Length (mm)".
QarUnicodeString HeaderOf(const QarIZebParm_var& parameter, const QarIParmPublisher_var& names)
{
    const QarUnicodeString name = parameter->RelativeName(names);
    const QarIZebMagnitude_var quantity = QuantityOf(parameter);
    const QarUnicodeString symbol = quantity ? quantity->Unit()->Symbol() : QarUnicodeString();
    return symbol.GetLengthInChar() ? name + " (" + symbol + ")" : name;
}

// Copies of the parameters, by their identity. Before a row is appended, the table follows its file, which can change
// the parameters, but the user wants the values that he sees.
std::unordered_map<const QarBaseUnknown*, QarIZebParm_var>
PresentValues(const std::vector<QarZebColumnBinding>& bindings)
{
    std::unordered_map<const QarBaseUnknown*, QarIZebParm_var> values;
    for (const auto& [column, parameter, entry] : bindings) {
        const QarIZebParm_var copy = QarParmDictionary::GetVolatileFactory()->CreateParm(parameter->Type(), "");
        // An unset parameter still gets an entry, with an unset copy. A parameter that is absent
        // from the map is therefore one that wasn't bound yet, and not one without a value.
        if (parameter->IsSet()) copy->Valuate(parameter->Value());
        values.emplace(parameter->Identity(), copy);
    }
    return values;
}
} // namespace

// Whether the source takes a new row as a whole. Otherwise its cells are written one by one.
bool QarZebDesignTable::AppendsRows(QarIZebSheet& sheet)
{
    if (!sheet.GetOrientation()) return false;
    if (sheet.GetSourceFormat() == QarIZebSheet::ModelFormat) return true;
    if (sheet.GetSourceFormat() != QarIZebSheet::TextFormat) return false;
    auto* text = QarCast<QarZebTextSheet>(SheetObject());
    int lines = 0;
    return text && SUCCEEDED(text->ComputeFileRowsNb(lines)) && lines == sheet.Rows();
}

// A model sheet has no use for the place in the series; a text sheet is told of it with each row.
// A sheet that is neither gives false.
bool QarZebDesignTable::WriteRow(QarIZebSheet& sheet, QarListValQarUnicodeString& cells, bool isFirst, bool isLast)
{
    if (const QarIZebModelSheet_var model = &sheet) return SUCCEEDED(model->PutRow(cells, 0));
    const QarIZebTextSheet_var text = &sheet;
    return text && text->AddRow(cells, isFirst, isLast);
}

// What keeps the cells from being a row of the sheet; empty when nothing does. An empty row ends the table: readers
// would miss it, and all that come after it.
QarUnicodeString QarZebDesignTable::WhyRowCantStand(int row, const QarListValQarUnicodeString& cells) const
{
    const QarIZebSheet_var sheet = Sheet();
    const QarIZebSheet::SourceFormat format = sheet->GetSourceFormat();
    const auto isEmpty = [](const QarUnicodeString& cell) { return !cell.GetLengthInChar(); };
    if (format != QarIZebSheet::ModelFormat) {
        // This also holds for an empty list, so that there is a first cell when the next test
        // looks at it.
        if (std::ranges::all_of(cells, isEmpty)) return QarDesignTableText("EmptyRow");
        const bool isCountedByFirstColumn = !sheet->GetOrientation();
        if (isCountedByFirstColumn && isEmpty(cells[1]))
            return QarDesignTableText("EmptyFirstCell", {columns_->Names()[1]});
    }
    // Columns count from 1 here, as in the lists of names and cells. The first cell that can't be
    // held decides the message.
    for (int column = 1; column <= cells.Size(); ++column) {
        const QarUnicodeString& name = columns_->Names()[column];
        if (format == QarIZebSheet::TextFormat && !QarZebTextSheet::CanHold(cells[column]))
            return QarDesignTableText("CellWithTab", {name});
        if (QarZebCellText(cells[column]).HasLimits()) return QarDesignTableText("CellWithLimits", {name});
    }
    if (auto* text = QarCast<QarZebTextSheet>(SheetObject()))
        if (const QarUnicodeString reason = text->WhyLettersDiffer(cells); reason.GetLengthInChar()) return reason;
    // Just the bound columns are handed over, since WriteCells writes no others.
    std::vector<int> written;
    for (const QarZebColumnBinding& binding : Bindings().All()) written.push_back(columns_->Find(binding.column));
    return SheetObject()->WhyNotAdded(row, written);
}

// Cell by cell, each by the type of its parameter.
bool QarZebDesignTable::WriteCells(int row, const QarListValQarUnicodeString& cells, bool isFirst, bool isLast)
{
    // Lives until the return value is there, so the whole writing of the row falls within it.
    const QarOneChange untilTheRowIsWhole;
    std::vector<QarZebSheet::TypedCell> typed;
    for (const QarZebColumnBinding& binding : Bindings().All()) {
        // The caller has already refused the row if a binding has no column, so the index is in
        // range.
        const int column = columns_->Find(binding.column);
        typed.push_back({column, cells[column], binding.parameter->Type()});
    }
    return SheetObject()->WriteRow(row, typed, isFirst, isLast);
}

// Earlier rows of the same series stay in the sheet.
QarZeb::Boolean QarZebDesignTable::RefuseRow(const QarUnicodeString& reason, bool isLast)
{
    AddDelayedMessage(reason, QarDesignTableText("RowNotAddedHd"), "E");
    // When the last row is refused but earlier ones were written, the series still has to be ended
    // here: the sheet is closed and restored, and the table and the others learn of those rows. A
    // refusal in mid-series leaves the number as it is, so that the next call goes on behind it.
    if (isLast && std::exchange(lastWrittenRow_, 0)) {
        SheetObject()->ForceClose();
        SheetObject()->Restore();
        ManageSheetModifications(QarZeb::False);
        SheetObject()->TellOtherTables();
    }
    return QarZeb::False;
}

// Needs firstWrite for the first row of a series and lastWrite for the last; a single row has
// both. The row goes one past the larger of the sheet's count and the last written row: with 5
// counted and row 7 written last, it is 8.
QarZeb::Boolean QarZebDesignTable::AddRowWithParmValues(int refresh, int firstWrite, int lastWrite)
{
    const QarVar<QarZebDesignTable> untilTheEnd(this);
    Load();
    // After loading, which the bindings need, and before the lock, which lets the table follow its
    // file.
    const auto present = PresentValues(Bindings().All());
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return QarZeb::False;
    auto& source = *QarCast<QarZebSheet>(sheet->GetImpl());
    if (firstWrite) lastWrittenRow_ = 0;
    const bool isFirst = !lastWrittenRow_; // the first ones of the series may have been refused
    if (isFirst) folder_ = {};
    const auto follow = [this] { Synchronize(); }; // rows that others have added must stay
    QarFolderLock folder = isFirst ? source.LockOnceFollowed(follow) : folder_;
    // The local lock still serves this call. The field is emptied at once so that no early return
    // from the last row can leave the folder locked.
    if (lastWrite) folder_ = {};
    const bool isModel = sheet->GetSourceFormat() == QarIZebSheet::ModelFormat;
    if (!isModel && isFirst && !source.MayWrite()) return QarZeb::False;
    if (!isModel && isFirst && sheet->GetSourceStatus() != QarIZebSheet::SourceWritable)
        return RefuseRow(QarDesignTableText("SheetNotWritten"), lastWrite);
    // Bindings find their columns by name, so a name that occurs twice would leave open which cell
    // is meant.
    if (!columns_->AreUnique())
        return RefuseRow(QarDesignTableText("ColumnsUnicityMessage", {Name(), columns_->RefusedName()}), lastWrite);

    QarListValQarUnicodeString cells;
    // Columns without a binding keep this empty text.
    for (int column = 1; column <= columns_->Size(); ++column) cells.Append("");
    for (const QarZebColumnBinding& binding : Bindings().All()) {
        const int column = columns_->Find(binding.column);
        if (!columns_->Size()) return QarZeb::False; // the sheet can't be read, which was told
        if (!column)
            return RefuseRow(QarDesignTableText("ColumnNotUsed", {binding.column, QarDesignTableText("ColumnMissing")}),
                             lastWrite);
        const auto value = present.find(binding.parameter->Identity());
        // A binding that came up while the table followed its file has no copied value.
        if (value == present.end()) return QarZeb::False;
        cells[column] = QarZebCellText::Of(value->second, (*columns_)[column].symbol);
    }
    // The sheet may not count the rows of a series before it is read again.
    const int row = std::max(sheet->Rows(), lastWrittenRow_) + 1;
    const QarUnicodeString reason = WhyRowCantStand(row, cells);
    if (reason.GetLengthInChar()) return RefuseRow(reason, lastWrite);
    if (isFirst) QarUserStop::Obey(); // a series that has begun is whole only with its last row

    mustFollowSheet_ |= IsRowMissing(); // the chosen row may be there again
    const unsigned revision = source.Revision();
    // Asked before writing, because the new line itself changes the number of lines that this
    // compares.
    const bool isAppended = AppendsRows(*sheet);
    bool isWritten =
        isAppended ? WriteRow(*sheet, cells, isFirst, lastWrite) : WriteCells(row, cells, isFirst, lastWrite);
    if (!isWritten && isAppended && !isModel) return RefuseRow(QarDesignTableText("SheetNotWritten"), lastWrite);
    if (isWritten) lastWrittenRow_ = row;
    // Between rows the lock is kept only if something has been written. Otherwise the next call
    // counts as the first one again and takes a lock of its own.
    if (lastWrite)
        lastWrittenRow_ = 0;
    else if (lastWrittenRow_)
        folder_ = folder;
    // Gives up this call's hold before the file is read again; within a series the field keeps its
    // own.
    folder = {};

    if (isModel) {
        ManageRanges();
    } else if (refresh) {
        isWritten &= file_->Read();
        if (source.Revision() != revision) MarkReadersOfCells(); // else a locked cell kept the row out
        ManageRanges();
    } else if (isWritten && !isAppended && sheet->GetOrientation()) {
        // Without a reading the sheet wouldn't know of a row written by cells, so it is told the
        // new count.
        source.ForceRowsNb(row);
    }
    // Parameters and other tables follow once, after the whole series.
    if (!lastWrite) return isWritten;
    isWritten &= ManageSheetModifications(QarZeb::False) == DTNoError;
    if (!isModel) source.TellOtherTables();
    return isWritten;
}

// Writes only into a sheet without rows, so existing cells are never overwritten by names.
QarZeb::Boolean QarZebDesignTable::WriteColumnNames(const QarListValQarBaseUnknown_var& parameters,
                                                    const QarIParmPublisher_var& names)
{
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return QarZeb::False;
    QarFolderLock folder(sheet->GetSourceFilePath());
    const bool isModel = sheet->GetSourceFormat() == QarIZebSheet::ModelFormat;
    if (!isModel) sheet->UpdateLocalCopy(0, 0); // others may have filled it
    if (sheet->Rows()) return QarZeb::False;
    QarListValQarUnicodeString headers;
    // Empty entries are left out without a gap: the next name moves up to the column.
    for (const QarIZebParm_var parameter : parameters)
        if (parameter) headers.Append(HeaderOf(parameter, names));
    const bool isWholeRow = sheet->GetOrientation() && (isModel || QarIZebTextSheet_var(sheet));
    bool isWritten = true;
    if (isWholeRow)
        isWritten = WriteRow(*sheet, headers, true, true);
    else
        for (int i = 1; i <= headers.Size(); ++i)
            isWritten &= sheet->SetCell(1, i, headers[i], i == 1, i == headers.Size()) != QarZeb::False;
    folder = {};
    if (!isModel && !file_->Read()) return QarZeb::False;
    // Takes the names from the cells, hence after the reading.
    if (UpdateColumnNames(true) != DTNoError) return QarZeb::False;
    ManageRanges();
    return isWritten;
}

// The new column stands right of the last one: with 4 columns it is the fifth. The file is read
// under the lock first, so that this count includes columns that others have added.
HRESULT QarZebDesignTable::AddColumnForParameter(const QarIZebParm_var& parameter, const QarIParmPublisher_var& names)
{
    Load();
    const QarIZebSheet_var sheet = Sheet();
    if (!parameter || !sheet) return E_FAIL;
    QarFolderLock folder = SheetObject()->LockOnceFollowed([this] { Synchronize(); });
    if (!file_->Read()) return E_FAIL;
    const int column = sheet->Columns() + 1;
    if (!SheetObject()->HasRoomForColumn(column)) {
        AddDelayedMessage(QarDesignTableText("NoRoom"), QarDesignTableText("ColumnNotAddedHd"), "E");
        return E_FAIL;
    }
    if (!sheet->SetCell(1, column, HeaderOf(parameter, names), QarZeb::True, QarZeb::True)) return E_FAIL;
    folder = {};
    if (!file_->Read() || UpdateColumnNames(true) != DTNoError) return E_FAIL;
    ManageRanges();
    // An active table can't take over a read-only parameter; its column stays without association,
    // which counts as success.
    if (IsActivated() && parameter->IsReadOnly()) return S_OK;
    // The association goes by the name without unit: the header "Length (mm)" belongs to "Length".
    return AddAssociation(parameter->RelativeName(names), parameter) == DTNoError ? S_OK : E_FAIL;
}
