#pragma once

#include "QarZebFunctions.h"

// Unit check of functions without units: always true.
QarZeb::Boolean QarZebStandardCheckMagnitude(QarListValQarBaseUnknown_var* arguments, const QarIZebParm_var& result,
                                             const QarZebEvalContext* context);
