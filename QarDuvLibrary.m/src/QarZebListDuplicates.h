#pragma once

#include "QarIList.h"

// Leaves the first one of items that are the same. Values of the evaluation are the same when they are equal,
// everything else only when it is one object.
void QarZebRemoveDuplicates(QarIList& list);
