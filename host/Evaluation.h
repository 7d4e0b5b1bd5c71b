#pragma once

#include "CommandLine.h"

// Evaluates the text over the parameters. Gives the result of a formula or check, null for a rule. Failures leave as
// errors of the suite, or are recorded in the caller's error scope.
QarIZebParm_var Evaluate(const CommandLine& line);
