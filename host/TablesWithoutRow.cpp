#include "TablesWithoutRow.h"

#include "ParameterText.h"
#include "PrintedFeature.h"
#include "QarIZebRelation.h"
#include "QarUserStop.h"
#include "QarZebDesignTable.h"
#include "QarZebSheet.h"
#include "Warn.h"

#include <utility>

// Whether it has none though one was computed: by a relation, or by a program, which has taken away the former one. A
// row that another table gives stands in a cell. A relation that is out of date may find one yet.
static bool LacksRow(const QarIDesignTable_var& table, bool hadRow)
{
    const QarIZebParm_var row = table->ConfigurationParameter();
    if (table->ConfigurationRow() || !row->IsSet() || !QarIZebRelation_var(table)->IsActivated()) return false;
    const QarIZebRelation_var driver = row->Relation();
    return driver ? !QarIDesignTable_var(driver) && driver->IsUpdated() : hadRow;
}

static QarUnicodeString DigestOfSheet(const QarIDesignTable_var& table)
{
    const QarIZebSheet_var sheet = table->Sheet();
    return sheet ? QarCast<QarZebSheet>(sheet->GetImpl())->StoredDigest() : QarUnicodeString();
}

static void Tell(const QarIDesignTable_var& table, const QarListValQarBaseUnknown_var& kept)
{
    QarListValQarUnicodeString names;
    for (const QarIZebParm_var parameter : kept) names.Append(PrintedName(parameter));
    Warn("no row of " + InQuotes(QarIZebRelation_var(table)->Name()) + " is chosen now, so " + InQuotes(names) +
         (names.Size() == 1 ? " keeps its value" : " keep their values") + "; if none fits, add one to its sheet" +
         (table->ConfigurationParameter()->Relation() ? "" : ", and choose it"));
}

void TablesWithoutRow::TellOfNew()
{
    if (QarUserStop::IsWanted()) return; // the user hears first what was stopped
    const auto former = std::exchange(known_, {});
    for (const QarIDesignTable_var table : AllTables(root_)) {
        const auto found = former.find(table->Identity());
        const State before = found == former.end() ? State() : found->second;
        QarListValQarBaseUnknown_var kept;
        if (LacksRow(table, before.hasRow || before.lacksRow))
            kept = QarCast<QarZebDesignTable>(table->GetImpl())->KeptWithoutRow();
        const bool lacksRow = kept.Size() != 0;
        const QarUnicodeString cells = lacksRow ? DigestOfSheet(table) : "";
        known_[table->Identity()] = {table, table->ConfigurationRow() != 0, lacksRow, cells};
        if (lacksRow && (!before.lacksRow || before.cells != cells)) Tell(table, kept);
    }
}

void TablesWithoutRow::NoteChoice(const QarIZebParm_var& parameter)
{
    known_.erase(QarISpecObject_var(parameter)->GetFather()->Identity());
}

void TablesWithoutRow::NoteOtherStep()
{
    for (auto& [identity, state] : known_) state.hasRow = false;
}
