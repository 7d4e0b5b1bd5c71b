#pragma once

#include "QarIDesignTable.h"
#include "QarISpecObject.h"

// The design tables of a document, whose sheets are files. Each function throws Refused when it can't do its
// work; the error manager may have heard more.

// Active, on the columns that are named like a parameter of the document. The user hears of those that don't fit.
void AddTable(const QarUnicodeString& file, const QarISpecObject_var& root);
// After opening: without its file, a table has no rows.
void TellOfMissingFile(const QarIDesignTable_var& table);
// Follows its file.
void SynchronizeTable(const QarIDesignTable_var& table);
// The present values become a row of the file.
void AppendToTable(const QarIDesignTable_var& table);

// The file of its sheet.
QarUnicodeString FileOf(const QarIDesignTable_var& table);
