#pragma once

#include "QarISpecObject.h"
#include "QarIZebExpression.h"

// The expression of a new rule, which has no parameters yet. The text needn't parse; it has the argument a1.
QarIZebExpression_var MakeExpression(QarISpecObject_var& relation, const char* name, const char* body);
