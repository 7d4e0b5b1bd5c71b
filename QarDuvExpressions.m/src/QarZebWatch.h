#pragma once

#include "QarZebExprFactory.h"
#include "QarZebOpenStep.h"

// Whether a trace or a debug session wants to hear of each node that is evaluated.
inline bool QarZebIsWatched() { return QarZebExprFactory::IsTracingNodes() || QarZebOpenStep::IsWanted(); }
