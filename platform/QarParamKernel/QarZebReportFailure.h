#pragma once

#include "QarBaseUnknown.h"

// Called in a catch block by whoever has more to do. Hands the failure under way to the error manager, as one of the
// object, unless that has heard of it already.
void QarZebReportFailure(const QarBaseUnknown_var& object);
