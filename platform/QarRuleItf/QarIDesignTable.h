#pragma once

#include "QarKnowledgeInterfaces.h"

// Drives parameters from the rows of a sheet: each of them is bound to a column, and the chosen row gives the values.
// Rows of the sheet that hold values are its configurations: number k is sheet row k + 1, 0 means none.
class QarIDesignTable : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDesignTable)

    enum DTError {
        DTNoError = 0,
        DTDuplicateColumn = 1,
        DTBadType = 2,
        DTUnknownUnit = 3,
        DTUnitNotExpected = 4,
        DTBadRow = 5,
        DTNoSheet = 6,
        DTParameterBound = 7,
        DTColumnBound = 8,
        DTNoColumn = 9,
        DTOutputRefused = 10
    };

    // Holds the number of the chosen configuration. Made when it is missing; may be null.
    virtual QarIZebParm_var ConfigurationParameter() = 0;
    virtual DTError SetCurrentConfiguration(int row) = 0;
    virtual int ConfigurationRow() const = 0;
    // Names of the bound columns.
    virtual const QarListValQarUnicodeString* Associations() const = 0;
    virtual DTError AddAssociation(const QarUnicodeString& column, const QarIZebParm_var& parameter) = 0;
    virtual QarZeb::Boolean RemoveAssociation(const QarUnicodeString& column) = 0;
    // May be null.
    virtual QarIZebSheet_var Sheet() const = 0;
    virtual void SetSheet(const QarIZebSheet_var& sheet) = 0;
    // Without units and ranges.
    virtual const QarListValQarUnicodeString* ColumnNames() const = 0;
    // 0 for none.
    virtual int ParameterColumn(const QarIZebParm_var& parameter) = 0;
    // By number, or by name when that is 0. Null for none.
    virtual QarIZebParm_var ColumnParameter(int column, QarUnicodeString* name) = 0;
    // With the column's unit.
    virtual QarUnicodeString CellWithColumnType(int row, int column) const = 0;
    // 0 when it is no number.
    virtual double CellAsDouble(int row, int column) const = 0;
    virtual QarZeb::Boolean IsANumericalColumn(int column) const = 0;
    // Follows a changed sheet.
    virtual DTError ManageSheetModifications(QarZeb::Boolean interactive) = 0;
    // Null when none fits.
    virtual QarIZebType_var ColumnSupposedType(int column) = 0;
    // False while other relations drive its parameters.
    virtual QarZeb::Boolean ManageRelationsConflicts(QarZeb::Boolean interactive) = 0;
    // The present values as a new row of the sheet.
    virtual QarZeb::Boolean AddRowWithParmValues(int refresh, int firstWrite = 1, int lastWrite = 1) = 0;
    // False when it closes a cycle of relations.
    virtual QarZeb::Boolean ManageCycles(QarZeb::Boolean interactive) const = 0;
    // Binds the parameters that are named like a column: those below `search`, or the candidates. Gives their number.
    virtual int AutomaticAssociations(const QarIParmPublisher_var& names, const QarIParmPublisher_var& search,
                                      const QarListValQarBaseUnknown_var* candidates) = 0;
    virtual void ActivateSheetUpdateMessage(int mode) = 0;
    virtual void DeactivateSheetUpdateMessage() = 0;
    // Those that the filter rejects. May be null.
    virtual const QarRawCollint* GetInvalidConfigurations(int recompute) = 0;
    // A check; null for none.
    virtual QarIZebRelationExp_var GetConfigurationsFilter() = 0;
    virtual void SetConfigurationsFilter(const QarIZebRelationExp_var& filter) = 0;
    // Whether the user may not edit a parameter that the table drives.
    virtual int IsParamReadOnly(const QarIZebParm_var& parameter) = 0;
};
