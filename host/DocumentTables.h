#pragma once

#include "QarIDesignTable.h"
#include "QarISpecObject.h"
#include "QarIZebRelation.h"

#include <unordered_set>

class QarZebSheet;

// The design tables of a document, whose sheets are files. Each function throws Refused when it can't do its
// work; the error manager may have heard more.

using ColumnNames = std::unordered_set<QarUnicodeString>;
ColumnNames NamesIn(const QarListValQarUnicodeString& columns);

// Makes an active table, which drives the parameters that are named like its columns. The user hears of columns that
// don't fit.
void AddTable(const QarUnicodeString& file, const QarISpecObject_var& root);
const QarListValQarBaseUnknown_var& AllTables(const QarISpecObject_var& root);
// The table that has the file. Null for none.
QarIZebRelation_var FindTableOn(const QarUnicodeString& file, const QarISpecObject_var& root);
// After opening: without its file, a table has no rows.
void TellOfMissingFiles(const QarISpecObject_var& root);
// After opening: others may have saved a sheet since the document was saved.
void TellOfChangedFiles(const QarISpecObject_var& root);
// Follows its file, also with columns that didn't fit a parameter before. The user hears how the cells are taken.
void SynchronizeTable(const QarIDesignTable_var& table, const QarISpecObject_var& root);
// The same for a user who hasn't asked for it. He only hears of new columns, and why one isn't used unless it is
// `known`.
void FollowTable(const QarIDesignTable_var& table, const QarISpecObject_var& root, const ColumnNames& known);
// The present values become a row of the file.
void AppendToTable(const QarIDesignTable_var& table);
// For a user who has set a parameter to the value that it had: that may choose a row again.
void TryRowAgain(const QarIZebParm_var& parameter);

// For a table that isn't deleted.
QarZebSheet& SheetOf(const QarIDesignTable_var& table);
// The file of its sheet.
QarUnicodeString FileOf(const QarIDesignTable_var& table);
