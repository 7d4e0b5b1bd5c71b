#include "QarZebAttributeAccess.h"
#include "QarZebDesignTable.h"
#include "QarZebSheet.h"

#include <optional>

// Reads and writes the attributes of design tables.
class QarZebDesignTableAttributeAccess : public QarZebAttributeAccess
{
    QAR_CLASS(QarZebDesignTableAttributeAccess, QarZebAttributeAccess)
  protected:
    Attributes GetAttributes() const override;
};

namespace
{
// Null for what is no design table.
QarZebDesignTable* TableOf(const QarIInstance_var& object)
{
    const QarIDesignTable_var table = object;
    return table ? QarCast<QarZebDesignTable>(table->GetImpl()) : nullptr;
}

// Gives the parameters the values that the changed table has for them.
void Follow(QarZebDesignTable& table)
{
    if (table.IsActivated()) table.Evaluate();
}

// Nothing for what is no list of values.
std::optional<QarListValQarUnicodeString> TextsIn(const QarIValue_var& value)
{
    const QarIList_var items = QarListIn(value);
    if (!items) return std::nullopt;
    QarListValQarUnicodeString texts;
    for (int i = 1; i <= items->GetSize(); ++i) {
        QarUnicodeString text;
        if (FAILED(QarTextOfItem(QarTake(items->GetItem(i)), text))) return std::nullopt;
        texts.Append(text);
    }
    return texts;
}

// The names of the columns, in the order of the parameters that they drive.

QarIZebParm_var ReadAssociations(const QarIInstance_var& object)
{
    const QarZebDesignTable* table = TableOf(object);
    if (!table) return NULL_var;
    QarListValQarBaseUnknown_var columns;
    for (const QarUnicodeString& column : *table->Associations()) columns.Append(QarAttributeValue(column));
    return QarAttributeValue(columns);
}

HRESULT WriteAssociations(const QarIInstance_var& object, const QarIValue_var& value)
{
    QarZebDesignTable* table = TableOf(object);
    const std::optional<QarListValQarUnicodeString> columns = TextsIn(value);
    if (!table || !columns) return E_FAIL;
    if (*columns == *table->Associations()) return S_OK;
    const HRESULT status = table->SetAssociations(*columns);
    Follow(*table);
    return status;
}

// Columns are never hidden, but texts may ask for it.

QarIZebParm_var ReadHiddenColumns(const QarIInstance_var&) { return NULL_var; }

HRESULT WriteHiddenColumns(const QarIInstance_var& object, const QarIValue_var& value)
{
    return TableOf(object) && TextsIn(value) ? S_FALSE : E_FAIL;
}

QarIZebParm_var ReadSheet(const QarIInstance_var& object)
{
    const QarZebDesignTable* table = TableOf(object);
    const QarIZebSheet_var sheet = table ? table->Sheet() : QarIZebSheet_var();
    return sheet ? QarAttributeValue(QarBaseUnknown_var(sheet)) : NULL_var;
}

HRESULT WriteSheet(const QarIInstance_var& object, const QarIValue_var& value)
{
    QarZebDesignTable* table = TableOf(object);
    const QarIZebSheet_var sheet = value->AsObject();
    if (!table || !sheet) return E_FAIL;
    if (table->Sheet() == sheet) return S_OK;
    if (!QarCast<QarZebSheet>(sheet->GetImpl())->MayTake(sheet->GetSourceFilePath())) return E_FAIL;
    table->SetSheet(sheet);
    table->SetBroken(0);
    Follow(*table);
    return S_OK;
}

QarIZebParm_var Configuration(const QarIInstance_var& object)
{
    QarZebDesignTable* table = TableOf(object);
    return table ? table->ConfigurationParameter() : QarIZebParm_var();
}

QarIZebParm_var ReadConfigurationRow(const QarIInstance_var& object)
{
    const QarZebDesignTable* table = TableOf(object);
    return table ? QarAttributeValue(table->ConfigurationRow()) : NULL_var;
}

HRESULT WriteConfigurationRow(const QarIInstance_var& object, const QarIValue_var& value)
{
    QarZebDesignTable* table = TableOf(object);
    int row = 0;
    const HRESULT status = table ? value->AsInteger(row) : E_FAIL;
    if (FAILED(status)) return status;
    if (row == table->ConfigurationRow()) return S_OK;
    return table->SetCurrentConfiguration(row) == QarIDesignTable::DTNoError ? S_OK : E_FAIL;
}
} // namespace

QarZebAttributeAccess::Attributes QarZebDesignTableAttributeAccess::GetAttributes() const
{
    static const Attribute attributes[] = {
        {"Associations", &ReadAssociations, &WriteAssociations, true},
        {"Sheet", &ReadSheet, &WriteSheet, true},
        {"HiddenColumns", &ReadHiddenColumns, &WriteHiddenColumns},
        {"ConfigurationRow", &ReadConfigurationRow, &WriteConfigurationRow, false, &Configuration},
    };
    return attributes;
}
