#pragma once

#include "DocumentTables.h"
#include "QarIZebParm.h"

#include <unordered_map>

// Tells which columns of design tables set nothing, though they are named like a parameter and `synchronize` would bind
// them. A column gets there when its cells don't fit for a while, or when its parameter is newer than the table.
class UnboundColumns
{
  public:
    explicit UnboundColumns(const QarISpecObject_var& root) : root_(root) {}

    // Only for tables that have read their files, since these have changed. Others are read when somebody needs them.
    void TellAtOpening();
    // Of tables in which a row was chosen since the last call.
    void TellAfterChoice();
    // For a user who has set a parameter to the value that it had, as TryRowAgain.
    void NoteChoice(const QarIZebParm_var& parameter);
    void Tell(const QarIDesignTable_var& table);

  private:
    struct Choice {
        QarISpecObject_var table; // held, so that no other one gets its address
        int row = 0;
    };
    using Choices = std::unordered_map<const void*, Choice>; // by the table's identity

    Choices FindChoices() const;
    bool WouldBeBound(const QarIDesignTable_var& table, const QarUnicodeString& column) const;

    const QarISpecObject_var root_;
    Choices known_;
    ColumnNames told_; // each once, also when several tables have it
};
