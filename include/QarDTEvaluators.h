#pragma once

#include "QarIDesignTable.h"
#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// What texts call to read and write the sheet of a design table, for other libraries. The first argument is the sheet
// or, only here, a text with the table's name.

// The table of that name in the container of the relation that is evaluated, or beside the relation. Null for none, of
// which the user hears if `warn` is 1.
QarIDesignTable_var GetDesignTable(const QarUnicodeString& name, const QarZebEvalContext* context, int warn);

using QarDTEvaluator = void(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                            const QarZebEvalContext* context);
using QarDTMagnitudeCheck = QarZeb::Boolean(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                            const QarZebEvalContext* context);

// One cell. Rows are configurations here: row 1 is the first one.
QarDTEvaluator GetCellNumericalEv, GetCellBooleanEv, GetCellStringEv;

// Values of a column, and where a value stands
QarDTEvaluator ColumnMaxEv, ColumnMinEv, ColumnCloserSupEv, ColumnCloserInfEv, LocateValueInColumnEv,
    LocateValueInRowEv;
QarDTMagnitudeCheck CheckMagnitudeMinMax, CheckMagnitudeCloserInfSup, CheckMagnitudeLocate;

// The configuration that fits conditions best
QarDTEvaluator CloserConfigEv, CloserInfConfigEv, CloserSupConfigEv;
QarDTMagnitudeCheck CheckMagnitudeConfig, CheckMagnitudeInfSupConfig;

// Writes one cell, counted as the sheet counts.
QarDTEvaluator SetCellEv;
