#include "QarZebDesignTable.h"

#include "QarIZebSheet.h"

// Following a sheet that has changed.

QarIDesignTable::DTError QarZebDesignTable::ManageSheetModifications(QarZeb::Boolean)
{
    const QarIZebSheet_var sheet = Sheet();
    if (!sheet) return DTNoSheet;
    isLoaded_ = true;
    if (!sheet->UpdateLocalCopy(0, 0)) return DTNoSheet;
    if (const DTError error = UpdateColumnNames(false)) return error;
    ManageRanges();
    if (IsActivated()) Evaluate();
    return DTNoError;
}
QarIDesignTable_var QarZebDesignTable::CreateDeactivatedDTCopy() { return NULL_var; }
void QarZebDesignTable::SendModifyEvent() {}
