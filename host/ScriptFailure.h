#pragma once

#include "QarScriptError.h"
#include "QarUserHandler.h"

// Failed scripts as the user is told of them: with the line.

// The scripts of a document begin with a heading, which the user doesn't write and whose line doesn't count.
QarUnicodeString InStatementLine(const QarScriptError& error, const QarUnicodeString& text);

// The engine tells of them by panels and warnings, while the error is the last one. Makes errors of these; all else
// stays as it is.
QarShown WithScriptFailure(const QarShown& shown);
