#pragma once

#include "DocumentTables.h"
#include "QarIZebParm.h"

#include <unordered_map>

// Tells of design tables whose row is computed, but where none is found: their parameters keep the values of a former
// row, which look computed.
class TablesWithoutRow
{
  public:
    explicit TablesWithoutRow(const QarISpecObject_var& root) : root_(root) {}

    // Leaves out those that were told before, and have had neither a row nor other cells since.
    void TellOfNew();
    // For a user who sets a parameter: when that is the row of a table, he knows that it has none.
    void NoteChoice(const QarIZebParm_var& parameter);
    // For a user who goes to another step: only rows that a relation computes are missed there.
    void NoteOtherStep();

  private:
    struct State {
        QarISpecObject_var table; // held, so that no other one gets its address
        bool hasRow = false, lacksRow = false;
        QarUnicodeString cells; // the digest of those among which no row was found
    };

    const QarISpecObject_var root_;
    std::unordered_map<const void*, State> known_; // by the table's identity
};
