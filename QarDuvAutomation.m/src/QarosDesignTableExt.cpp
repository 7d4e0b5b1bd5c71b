/*
 * Gives scripts the column associations, configurations, cells and source file of a design table.
 * The methods look up the table or its sheet on every call, since either may be gone by then.
 * Those that change something check their arguments first, then open a journal call and end it
 * with the outcome. Rows and columns count from 1, and the first row of the sheet holds the column
 * names, so the sheet has one row more than there are configurations.
 */
#include "QarDuvError.h"
#include "QarErrorScope.h"
#include "QarFailFor.h"
#include "QarFileId.h"
#include "QarIExternalSourceControl.h"
#include "QarIZebParm.h"
#include "QarJUXDuvValueError.h"
#include "QarJournalCall.h"
#include "QarMsgCatalog.h"
#include "QarStatusOf.h"
#include "QarStoredPlace.h"
#include "QarZebDesignTable.h"
#include "QarZebDrivers.h"
#include "QarZebParmServices.h"
#include "QarZebSheet.h"
#include "QarosDesignTable.h"
#include "QarosRelationExt.h"

#include <algorithm>
#include <utility>

// Design tables as scripts see them.
class QarosDesignTableExt : public QarosRelationExt, public virtual QarosDesignTable
{
    QAR_CLASS(QarosDesignTableExt, QarosRelationExt, QarosDesignTable)
  public:
    HRESULT AddColumnAssociation(QarosParameter* parameter, BSTR column) override;
    HRESULT RemoveColumnAssociation(BSTR column) override;
    HRESULT AddConfigurationRow() override;
    HRESULT get_SheetCopyMode(short& copies) override;
    HRESULT put_SheetCopyMode(short copies) override;
    HRESULT get_CurrentConfiguration(short& row) override;
    HRESULT put_CurrentConfiguration(short row) override;
    HRESULT get_ConfigurationCount(short& count) override;
    HRESULT get_SheetFilePath(BSTR& path) override;
    HRESULT put_SheetFilePath(BSTR path) override;
    HRESULT get_ColumnCount(short& count) override;
    HRESULT GetCellText(short row, short column, BSTR& text) override;
    HRESULT SynchronizeSheet() override;

  private:
    // Null once it is deleted.
    QarZebDesignTable* Table() const
    {
        const QarIDesignTable_var table = GetImpl(0);
        return table ? QarCast<QarZebDesignTable>(table->GetImpl()) : nullptr;
    }
    // Null when the table is gone, too, so a caller that has tested the sheet needn't test the
    // table as well.
    QarIZebSheet_var Sheet() const { return Table() ? Table()->Sheet() : QarIZebSheet_var(); }
};
QAR_EXTENSION(QarosDesignTableExt, "DesignTable");

// Refuses a number that a short can't hold instead of cutting it. A count of 40000 gives E_FAIL
// and leaves the result alone, where a plain cast would make it -25536.
static HRESULT Give(int number, short& result)
{
    if (!std::in_range<short>(number)) return E_FAIL;
    result = static_cast<short>(number);
    return S_OK;
}

// Columns and their parameters

static void RefuseColumn(const QarUnicodeString& name, const QarUnicodeString& reason)
{
    QarDuvError(QarGetNlsString("QarZebDesignTable", "ColumnNotUsed", {name, reason}), NULL_var,
                QarJUXErrorSeverity::Error, "ColumnNotUsed", "")
        .Throw();
}

HRESULT QarosDesignTableExt::AddColumnAssociation(QarosParameter* parameter, BSTR column)
{
    return QarStatusOf([&] {
        QarZebDesignTable* table = Table();
        const QarIZebParm_var bound = parameter;
        QarUnicodeString name;
        if (!table || !bound || FAILED(name.BuildFromBSTR(column))) return E_FAIL;
        // Opened only after the table, the parameter and the name have been checked, so a call
        // refused above never gets to the journal.
        QarJournalCall call(QarosDesignTable::ClassName(), this, "AddColumnAssociation", bound, name);
        const QarIDesignTable::DTError error = table->AddAssociation(name, bound);
        // Zero means that the column is bound. Any other error goes back to the table, which puts
        // the reason into words for the message.
        if (!error) return call.End(S_OK);
        RefuseColumn(name, table->WhyNotBound(error, name, bound));
        return call.End(E_FAIL);
    });
}

HRESULT QarosDesignTableExt::RemoveColumnAssociation(BSTR column)
{
    return QarStatusOf([&] {
        QarZebDesignTable* table = Table();
        QarUnicodeString name;
        if (!table || FAILED(name.BuildFromBSTR(column))) return E_FAIL;
        QarJournalCall call(QarosDesignTable::ClassName(), this, "RemoveColumnAssociation", name);
        if (table->RemoveAssociation(name)) return call.End(S_OK);
        // A message is given only if MeantColumn finds some text for the name. When that is empty,
        // the script gets the bare E_FAIL.
        if (table->MeantColumn(name).GetLengthInChar())
            RefuseColumn(name, table->WhyNotBound(QarIDesignTable::DTNoColumn, name, NULL_var));
        return call.End(E_FAIL);
    });
}

// Configurations

HRESULT QarosDesignTableExt::AddConfigurationRow()
{
    return QarStatusOf([&] {
        constexpr int readItAgain = 1;
        QarZebDesignTable* table = Table();
        if (!table) return E_FAIL;
        QarJournalCall call(QarosDesignTable::ClassName(), this, "AddConfigurationRow");
        return call.End(table->AddRowWithParmValues(readItAgain) ? S_OK : E_FAIL);
    });
}

HRESULT QarosDesignTableExt::get_CurrentConfiguration(short& row)
{
    return QarStatusOf([&] { return Table() ? Give(Table()->ConfigurationRow(), row) : E_FAIL; });
}

HRESULT QarosDesignTableExt::put_CurrentConfiguration(short row)
{
    return QarStatusOf([&] {
        QarZebDesignTable* table = Table();
        if (!table) return E_FAIL;
        const QarIZebParm_var configuration = table->ConfigurationParameter();
        // Checked before the journal call is opened and before the table is touched.
        QarZebRequireSettable(configuration);
        QarJournalCall call(QarosDesignTable::ClassName(), this, "put_CurrentConfiguration", row);
        if (table->SetCurrentConfiguration(row) == QarIDesignTable::DTNoError) return call.End(S_OK);
        const QarErrorScope withoutLine(QarErrorScope::HandOn); // it would be that of the text that runs the script
        // The value error is built only for its message, which goes to the script together with
        // E_FAIL.
        return QarFailFor(E_FAIL, QarJUXDuvValueError(configuration, QarNumberText(row)).GetNLSMessage());
    });
}

HRESULT QarosDesignTableExt::get_ConfigurationCount(short& count)
{
    return QarStatusOf([&] {
        const QarIZebSheet_var sheet = Sheet();
        // The row with the column names is no configuration. A sheet of 5 rows counts 4, and one
        // without rows counts 0 rather than -1.
        return sheet ? Give(std::max(sheet->Rows() - 1, 0), count) : E_FAIL;
    });
}

// Cells

HRESULT QarosDesignTableExt::get_ColumnCount(short& count)
{
    return QarStatusOf([&] {
        const QarIZebSheet_var sheet = Sheet();
        return sheet ? Give(sheet->Columns(), count) : E_FAIL;
    });
}

// The message names both the position asked for and the number there is, so callers pass the count
// that they compared with.
static HRESULT RefusePosition(const char* reason, int position, int count)
{
    return QarFailFor(E_FAIL,
                      QarGetNlsString("QarZebDesignTable", reason, {QarNumberText(position), QarNumberText(count)}));
}

HRESULT QarosDesignTableExt::GetCellText(short row, short column, BSTR& text)
{
    return QarStatusOf(text, [&] {
        const QarIZebSheet_var sheet = Sheet();
        if (!sheet) return E_FAIL;
        // Both bounds are tested before anything is read. With 5 rows, 0 and 6 are refused, while
        // 1 is valid and means the column names.
        if (row < 1 || row > sheet->Rows()) return RefusePosition("NoSuchRow", row, sheet->Rows());
        if (column < 1 || column > sheet->Columns()) return RefusePosition("NoSuchColumn", column, sheet->Columns());
        // Table() can't be null here, because Sheet() would have been null with it.
        const QarListValQarUnicodeString& names = *Table()->ColumnNames();
        // Names come from the table's own list, other cells from the sheet. The sheet may have
        // more columns than the list has names: with 3 names and 5 columns, column 4 of row 1 is
        // read like an ordinary cell. Without the test on the size, the index would run past the
        // list.
        const bool isName = row == 1 && column <= names.Size();
        text = (isName ? names[column] : Table()->CellWithColumnType(row, column)).ConvertToBSTR();
        return S_OK;
    });
}

HRESULT QarosDesignTableExt::get_SheetCopyMode(short& copies)
{
    return QarStatusOf([&] {
        const QarIZebSheet_var sheet = Sheet();
        if (!sheet) return E_FAIL;
        copies = sheet->CopyMode() ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    });
}

HRESULT QarosDesignTableExt::put_SheetCopyMode(short copies)
{
    return QarStatusOf([&] {
        const QarIZebSheet_var sheet = Sheet();
        if (!sheet) return E_FAIL;
        // Any number but 0 switches the mode on, so a script's True, which is -1, does the same as
        // 1. The journal gets the flag and not the number.
        QarJournalCall call(QarosDesignTable::ClassName(), this, "put_SheetCopyMode", copies != 0);
        sheet->SetCopyMode(copies ? QarZeb::True : QarZeb::False);
        return call.End(S_OK);
    });
}

// The file

HRESULT QarosDesignTableExt::get_SheetFilePath(BSTR& path)
{
    return QarStatusOf(path, [&] {
        const QarIZebSheet_var sheet = Sheet();
        if (!sheet) return E_FAIL;
        path = QarFileId::RealPath(sheet->GetSourceFilePath()).ConvertToBSTR();
        return S_OK;
    });
}

HRESULT QarosDesignTableExt::put_SheetFilePath(BSTR path)
{
    return QarStatusOf([&] {
        QarZebDesignTable* table = Table();
        if (!table) return E_FAIL;
        const QarUnicodeString file(QarUnitsOf(path)); // the name may be no valid text
        QarJournalCall call(QarosDesignTable::ClassName(), this, "put_SheetFilePath", file);
        // The name is looked up with the help of the document that the table belongs to. The table
        // gets the place that was found, while the journal and the message about a failure keep
        // the name as the script gave it.
        const QarUnicodeString place = QarStoredPlace::FindNamed(file, QarZebParmServices::GetDocument(GetImpl(0)));
        if (table->ChangeDTFile(place)) return call.End(S_OK);
        return QarFailFor(E_FAIL, QarZebSheet::WhyNoSheet(file));
    });
}

HRESULT QarosDesignTableExt::SynchronizeSheet()
{
    return QarStatusOf([&] {
        constexpr unsigned short fromDataManagement = 4;
        QarZebDesignTable* table = Table();
        // A deleted table has nothing to bring up to date, so this is no failure, unlike in the
        // other methods.
        if (!table) return S_OK;
        QarJournalCall call(QarosDesignTable::ClassName(), this, "SynchronizeSheet");
        const QarIZebSheet_var sheet = Sheet();
        // This comes before the sheet is compared with its file, so that a file changed by this
        // step is noticed in the same call. A sheet without an external source gives null here and
        // goes straight to the comparison.
        if (const QarIExternalSourceControl_var source = sheet) source->Synchronize(fromDataManagement);
        if (sheet && QarCast<QarZebSheet>(sheet)->IsBehindFile()) call.End(table->Synchronize());
        return S_OK;
    });
}
