#pragma once

#include "QarIZebParm.h"

// Whether the target takes values with the unit of the source. Reports it when it doesn't.
QarZeb::Boolean QarZebCheckAssignedUnit(const QarIZebParm_var& target, const QarIZebParm_var& source);
