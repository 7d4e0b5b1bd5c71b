/*
 * Warns of columns in design tables that drive no parameter though they could, and names the
 * command that would use them. At opening, it goes through the tables whose sheets are loaded;
 * later, through those whose row has changed since the choices in known_ were taken. Both ways end
 * in Tell, where told_ keeps a column from being named again.
 */
#include "UnboundColumns.h"

#include "DocumentInspection.h"
#include "ParameterText.h"
#include "QarIJuxAction.h"
#include "QarIZebRelation.h"
#include "QarZebDesignTable.h"
#include "QarZebParameterPath.h"
#include "QarZebRelationNeighbours.h"
#include "Warn.h"

#include <algorithm>
#include <utility>

namespace
{
// Whether a relation computes the parameter, even one that is switched off, as one of several tables on a file can be.
bool IsComputed(const QarIZebParm_var& parameter)
{
    // An action may write the parameter, too, but that doesn't count as computing it.
    return std::ranges::any_of(QarZebWritersOf(parameter), [&](QarZebRelation* writer) {
        return !QarIJuxAction_var(writer) && QarZebRelation::IsOutput(*writer, parameter);
    });
}
} // namespace

bool UnboundColumns::WouldBeBound(const QarIDesignTable_var& table, const QarUnicodeString& column) const
{
    const QarIZebParm_var parameter = QarZebFindByPath(root_, column);
    const bool isFree = parameter && !parameter->IsReadOnly() && !IsComputed(parameter);
    if (!isFree || !QarCast<QarZebDesignTable>(table->GetImpl())->MayAssociate(column, parameter)) return false;
    const auto isOfTable = [&](const QarISpecObject_var& each) { return each && each->GetFather() == table; };
    // The table mustn't reach itself. If its row is computed from Length, a column Length would
    // make the table set what its own row depends on, so such a column isn't offered.
    return !isOfTable(parameter) && // else it would depend on itself
           std::ranges::none_of(DocumentInspection(root_).ReachedFrom(parameter), isOfTable);
}

UnboundColumns::Choices UnboundColumns::FindChoices() const
{
    Choices choices;
    for (const QarIDesignTable_var table : AllTables(root_))
        choices[table->Identity()] = {table, table->ConfigurationRow()};
    return choices;
}

void UnboundColumns::TellAtOpening()
{
    // Taken at opening as well, so that the first TellAfterChoice has rows to compare with.
    known_ = FindChoices();
    for (const QarIDesignTable_var table : AllTables(root_))
        if (QarCast<QarZebDesignTable>(table->GetImpl())->IsLoaded()) Tell(table);
}

void UnboundColumns::TellAfterChoice()
{
    // The new choices are found first and then swapped in, so each call compares with the one
    // before it.
    const Choices former = std::exchange(known_, FindChoices());
    for (const QarIDesignTable_var table : AllTables(root_)) {
        const int row = table->ConfigurationRow();
        const auto known = former.find(table->Identity());
        // Row 0 means that none is chosen, and nothing is told then. A change from row 2 to row 3
        // is told, as is any row of a table without an entry, be it new or removed by NoteChoice.
        if (row && (known == former.end() || known->second.row != row)) Tell(table);
    }
}

void UnboundColumns::NoteChoice(const QarIZebParm_var& parameter)
{
    // Without its entry, the table counts as newly chosen even if the user sets the same row
    // again. For a parameter that belongs to no table, there is no entry to remove.
    known_.erase(QarISpecObject_var(parameter)->GetFather()->Identity());
}

void UnboundColumns::Tell(const QarIDesignTable_var& table)
{
    const QarIZebRelation_var relation = table;
    // A table that is switched off sets no parameters, so its unused columns aren't worth a
    // warning.
    if (!relation->IsActivated()) return;
    QarListValQarUnicodeString columns;
    for (const QarUnicodeString& column : *table->ColumnNames())
        if (!told_.contains(column) && WouldBeBound(table, column)) columns.Append(column);
    if (!columns.Size()) return;
    // Just the columns named now are noted. One that can't be bound yet, say because its parameter
    // is missing, can still be told of later.
    told_.insert(columns.begin(), columns.end());
    const bool isOne = columns.Size() == 1;
    Warn((isOne ? "the column " : "the columns ") + InQuotes(columns) + " of " + InQuotes(relation->Name()) +
         (isOne ? " isn't used; to use it, write " : " aren't used; to use them, write ") +
         AsArgument("synchronize " + InCommand(relation->Name())));
}
