#include "QarZebDesignTable.h"

// Following a sheet that has changed.

QarIDesignTable::DTError QarZebDesignTable::ManageSheetModifications(QarZeb::Boolean)
{
    return Sheet() ? UpdateColumnNames(false) : DTNoSheet;
}
QarIDesignTable_var QarZebDesignTable::CreateDeactivatedDTCopy() { return NULL_var; }
void QarZebDesignTable::SendModifyEvent() {}
