#include "DocumentTables.h"

#include "ParameterText.h"
#include "QarFiles.h"
#include "QarIParmPublisher.h"
#include "QarISynchronize.h"
#include "QarIZebParm.h"
#include "QarIZebRelation.h"
#include "QarIZebSheet.h"
#include "QarIZebUnit.h"
#include "QarJournalCall.h"
#include "QarJuxServices.h"
#include "QarMessageBoxes.h"
#include "QarTypeRegistry.h"
#include "QarZebChildParameter.h"
#include "QarZebDesignTable.h"
#include "QarZebDrivers.h"
#include "QarZebParameterPath.h"
#include "QarZebSheet.h"
#include "QarosDesignTable.h"
#include "QarosRelations.h"
#include "Refused.h"
#include "any.h"

#include <unistd.h>

namespace
{
void Warn(const std::string& text) { QarShowWarning(text.c_str(), "", ""); }

void TellOfUnused(const QarUnicodeString& column, const QarUnicodeString& reason)
{
    Warn("the column " + InQuotes(column) + " isn't used: " + reason.CastToCharPtr());
}

// Why a column doesn't drive the parameter of its name. Empty when it does now: the parameter lies deeper, such as the
// activity of a check.
QarUnicodeString BindOrTellWhyNot(const QarIDesignTable_var& table, const QarUnicodeString& column,
                                  const QarIZebParm_var& parameter)
{
    if (const QarIZebRelation_var driver = QarZebDriverOf(*parameter))
        return "\"" + driver->Name() + "\" computes the parameter";
    const QarIDesignTable::DTError error = table->AddAssociation(column, parameter);
    return QarCast<QarZebDesignTable>(table->GetImpl())->WhyNotBound(error, column, parameter);
}

// As the table would find the parameter: without a blank at the start, and with the unit in round brackets.
QarUnicodeString MendedName(const QarUnicodeString& column, const QarISpecObject_var& root)
{
    const QarUnicodeString trimmed = Trimmed(column.Units());
    if (QarZebFindByPath(root, trimmed)) return trimmed;
    const std::u16string_view whole = trimmed.Units(), name = whole.substr(0, whole.find_last_of(u" ["));
    if (name == whole || !QarZebFindByPath(root, Trimmed(name))) return {};
    const std::u16string_view end = whole.substr(name.size() + 1);
    const QarUnicodeString unit(end.substr(0, end.find(u']')));
    return QarTypeRegistry::Get().FindUnit(unit) ? Trimmed(name) + " (" + unit + ")" : QarUnicodeString();
}

// Why a column may have no parameter of its name. Empty when there need be none.
QarUnicodeString FindSlipInName(const QarIDesignTable_var& table, const QarUnicodeString& column,
                                const QarISpecObject_var& root)
{
    const QarUnicodeString mended = MendedName(column, root);
    if (mended.GetLengthInChar()) return "write \"" + mended + "\"";
    const bool isAllInOne = table->Sheet()->GetSourceFormat() == QarIZebSheet::TextFormat &&
                            table->ColumnNames()->Size() == 1 && FindSign(u";,", column.Units()) != std::string::npos;
    return isAllInOne ? "tabs separate the columns of a text file" : "";
}

void TellOfUnbound(const QarIDesignTable_var& table, const QarISpecObject_var& root)
{
    if (!table->ColumnNames()->Size())
        Warn("the first cell of the sheet is empty, but its first row names the columns");
    auto* sheet = QarCast<QarZebSheet>(table->Sheet()->GetImpl());
    if (sheet->LacksColumns()) Warn("the first row of the sheet has an empty cell: the columns behind it aren't used");
    if (sheet->LacksRows())
        Warn("row " + std::to_string(sheet->Rows() + 1) +
             " of the sheet is empty, and the table ends there: the rows below it aren't used");
    std::string strangers;
    for (const QarUnicodeString& column : *table->ColumnNames()) {
        const QarIZebParm_var parameter = QarZebFindByPath(root, column);
        if (parameter && table->ParameterColumn(parameter)) continue;
        const QarUnicodeString reason =
            parameter ? BindOrTellWhyNot(table, column, parameter) : FindSlipInName(table, column, root);
        if (reason.GetLengthInChar())
            TellOfUnused(column, reason);
        else if (!parameter)
            strangers += (strangers.empty() ? "" : ", ") + InQuotes(column);
    }
    if (!strangers.empty()) Warn("columns without a parameter of their name: " + strangers);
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
    for (const QarIZebParm_var parameter : features) // also one that its driver leaves to the user now is no candidate
        if (!QarZebDriverOf(*parameter)) parameters.Append(parameter);
    table->AutomaticAssociations(root, NULL_var, &parameters);
    TellOfUnbound(table, root);
    RecordBindings(table);
}

// Empty when the table has its file, or needs none.
static std::string NameMissingFile(const QarIDesignTable_var& table)
{
    const QarUnicodeString file = FileOf(table);
    if (!file.GetLengthInChar() || SUCCEEDED(QarFileAccess(file, R_OK))) return {};
    const std::string name = InQuotes(QarIZebRelation_var(table)->Name());
    if (SUCCEEDED(QarFileAccess(file, F_OK))) return name + " has no right to read its file " + InQuotes(file);
    return name + " misses its file " + InQuotes(file) + "; put it there or beside the document";
}

void TellOfMissingFile(const QarIDesignTable_var& table)
{
    const std::string text = NameMissingFile(table);
    if (!text.empty()) Warn(text);
}

static void RequireFile(const QarIDesignTable_var& table)
{
    const std::string text = NameMissingFile(table);
    if (!text.empty()) throw Refused(text);
}

void SynchronizeTable(const QarIDesignTable_var& table)
{
    RequireFile(table);
    QarJournalCall call(QarosDesignTable::ClassName(), table, "SynchronizeSheet");
    if (FAILED(call.End(QarISynchronize_var(table)->Synchronize())))
        throw Refused("the sheet can't be read, or names two columns alike");
}

void AppendToTable(const QarIDesignTable_var& table)
{
    RequireFile(table);
    if (!table->Associations()->Size()) throw Refused("no column drives a parameter");
    if (FAILED(QarosDesignTable_var(table)->AddConfigurationRow())) throw Refused("the sheet can't take the new row");
}

QarUnicodeString FileOf(const QarIDesignTable_var& table)
{
    const QarIZebSheet_var sheet = table->Sheet();
    return sheet ? sheet->GetSourceFilePath() : QarUnicodeString();
}
