#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"
#include "QarZebUnitAdvice.h"

// Whether an assignment to the target would take the value, by its type and unit. Limits and tolerances, which aren't
// assigned, follow the same rule.
bool QarZebMayTake(const QarIZebParm_var& target, const QarIZebParm_var& source);
// Whether an argument can stand where the unit is expected. If not, it reports that, with what to write instead.
bool QarZebCheckUnit(const QarIZebParm_var& argument, const QarIZebMKSUnit_var& expected, QarZebUnitAdvice::Use use,
                     const QarZebEvalContext* context);
// Whether an assignment would fit. If not, it reports that.
bool QarZebCheckAssignment(const QarIZebParm_var& target, const QarIZebParm_var& source,
                           const QarZebEvalContext* context);
// For functions that assign. Whether the target takes a value with the unit of the source; if not, that is an error.
bool QarZebTakesUnit(const QarIZebParm_var& target, const QarIZebParm_var& source, const QarZebEvalContext* context);
// The unit that the first numbers have in common, as far as it is known. Reports the first one that doesn't fit.
bool QarZebFindCommonUnit(const QarListValQarBaseUnknown_var& numbers, int count, const char* operation,
                          QarIZebMKSUnit_var& unit, const QarZebEvalContext* context);
// Finds the unit of an argument of the current call, and gives it to the value. Only the unit check knows the unit of a
// computed number: it runs here unless the evaluation does that, and its errors are forgotten.
void QarZebFindUnit(const QarIZebParm_var& argument, const QarZebEvalContext* context);
// The same for all arguments of the call.
void QarZebFindUnits(const QarZebEvalContext* context);
