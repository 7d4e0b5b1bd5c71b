#include "DocumentTables.h"

#include "ParameterText.h"
#include "QarFiles.h"
#include "QarIParmPublisher.h"
#include "QarISynchronize.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarIZebSheet.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarZebChildParameter.h"
#include "QarZebDrivers.h"
#include "QarZebParameterPath.h"
#include "QarZebValueServices.h"
#include "QarosDesignTable.h"
#include "QarosRelations.h"
#include "Refused.h"
#include "any.h"

namespace
{
void Warn(const std::string& text) { QarShowWarning(text.c_str(), "", ""); }

// The first cell that the parameter doesn't take. Empty when it takes each of them by itself.
std::string FindMisfit(const QarIDesignTable_var& table, const QarUnicodeString& column, const QarIZebType_var& type)
{
    const QarIZebSheet_var sheet = table->Sheet();
    const int place = table->ColumnNames()->Locate(column);
    for (int row = 2; row <= sheet->Rows(); ++row)
        if (!QarZebValueServices::TypeIsCompliant(type, table->CellWithColumnType(row, place)))
            return "can't take " + InQuotes(sheet->Cell(row, place)) + ", its value in row " + std::to_string(row - 1) +
                   FindSlip(sheet->Cell(row, place));
    return "";
}

std::string Reason(QarIDesignTable::DTError error)
{
    switch (error) {
    case QarIDesignTable::DTBadType:
        return "doesn't take all values of this column";
    case QarIDesignTable::DTUnknownUnit:
        return "isn't measured in the unit of this column";
    case QarIDesignTable::DTUnitNotExpected:
        return "has no unit, but this column has one";
    default:
        return "can't be bound";
    }
}

void TellOfUnbound(const QarIDesignTable_var& table, const QarISpecObject_var& root)
{
    std::string strangers;
    bool hasNamesakes = false;
    for (const QarUnicodeString& column : *table->ColumnNames()) {
        const QarIZebParm_var parameter = QarZebFindByPath(root, column);
        hasNamesakes |= parameter != NULL_var;
        if (!parameter) strangers += (strangers.empty() ? "" : ", ") + InQuotes(column);
        if (!parameter || table->ParameterColumn(parameter)) continue;
        const QarIZebRelation_var driver = QarZebDriverOf(*parameter);
        std::string reason = driver ? "is computed by " + InQuotes(driver->Name()) : "";
        if (reason.empty()) {
            const QarIDesignTable::DTError error = table->AddAssociation(column, parameter);
            if (error == QarIDesignTable::DTNoError) continue; // it lies deeper, such as the activity of a check
            if (error == QarIDesignTable::DTBadType) reason = FindMisfit(table, column, parameter->Type());
            if (reason.empty()) reason = Reason(error);
        }
        Warn(InQuotes(column) + " " + reason);
    }
    if (!hasNamesakes)
        Warn(strangers.empty() ? "the first row of the sheet is empty: it names the columns"
                               : "no column is named like a parameter: " + strangers);
}
} // namespace

static QarIDesignTable_var Create(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    constexpr short withoutCopy = 0;
    QarUnicodeString path;
    QarGetRealPath(file, path); // a recorded script may run elsewhere
    QarosDesignTable* made = nullptr;
    const QarosRelations_var relations = QarJuxServices::GetRelationsCollection(root, 1);
    relations->CreateDesignTable(nullptr, nullptr, withoutCopy, any(path)->bstrVal, made);
    return QarTake(made);
}

// All were bound at once. A recorded session does it one by one.
static void RecordBindings(const QarIDesignTable_var& table)
{
    for (QarUnicodeString column : *table->Associations())
        QarJournalCall(QarosDesignTable::ClassName(), table, "AddColumnAssociation", table->ColumnParameter(0, &column),
                       column)
            .End(S_OK);
}

void AddTable(const QarUnicodeString& file, const QarISpecObject_var& root)
{
    if (FAILED(QarFileAccess(file, 0))) throw Refused("there is no file " + InQuotes(file));
    const QarIDesignTable_var table = Create(file, root);
    if (!table) throw Refused(InQuotes(file) + " can't be used as a sheet");
    QarListValQarISpecObject_var features;
    QarIParmPublisher_var(root)->GetDirectChildren(QarIZebParm::ClassName(), features);
    QarListValQarBaseUnknown_var parameters;
    for (const QarISpecObject_var& feature : features) parameters.Append(feature);
    table->AutomaticAssociations(root, NULL_var, &parameters);
    TellOfUnbound(table, root);
    RecordBindings(table);
}

void TellOfMissingFile(const QarIDesignTable_var& table)
{
    const QarUnicodeString file = FileOf(table);
    if (!file.GetLengthInChar() || SUCCEEDED(QarFileAccess(file, 0))) return;
    Warn(InQuotes(QarIZebRelation_var(table)->Name()) + " misses its file " + InQuotes(file) +
         "; put it there or beside the document");
}

void SynchronizeTable(const QarIDesignTable_var& table)
{
    QarJournalCall call(QarosDesignTable::ClassName(), table, "SynchronizeSheet");
    if (FAILED(call.End(QarISynchronize_var(table)->Synchronize()))) throw Refused("the sheet can't be read");
}

void AppendToTable(const QarIDesignTable_var& table)
{
    if (!table->Associations()->Size()) throw Refused("no column drives a parameter");
    if (FAILED(QarosDesignTable_var(table)->AddConfigurationRow())) throw Refused("the sheet can't take the new row");
}

QarUnicodeString FileOf(const QarIDesignTable_var& table)
{
    const QarIZebSheet_var sheet = table->Sheet();
    return sheet ? sheet->GetSourceFilePath() : QarUnicodeString();
}
