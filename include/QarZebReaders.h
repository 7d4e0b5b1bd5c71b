#pragma once

#include "QarISpecObject.h"

// Relations hear of a feature that they read only when it is deleted. Whoever changes what it tells of itself calls
// this: those that have it among their inputs are evaluated by the next update. Nothing for null.
void QarZebMarkReaders(const QarISpecObject_var& feature);
