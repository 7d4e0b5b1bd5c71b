#pragma once

#include "QarBaseUnknown.h"

// Tells the user that the object would have gone on without end.
void QarZebReportCycle(const QarBaseUnknown_var& object);
