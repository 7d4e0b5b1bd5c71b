#pragma once

#include "CommandLine.h"
#include "QarIZebTerm.h"

// Evaluates the text over the parameters. Gives the result of a formula or check, null for a rule. What is wrong is
// recorded in the caller's error scope, or leaves as an error of the suite.
QarIZebParm_var Evaluate(const CommandLine& line);
// The same for one that was parsed already, with the parameters for its arguments.
QarIZebParm_var Evaluate(const QarIZebTerm_var& term, QarListValQarBaseUnknown_var& parameters);
// What the caller's error scope has recorded, each error on lines of its own.
QarUnicodeString RecordedErrors();
