#pragma once

#include "any.h"

// What operators do with the values of scripts. What can't be done throws a QarScriptError without line.

enum class QarScriptOperator {
    Power,
    Multiply,
    Divide,
    DivideInteger,
    Remainder,
    Add,
    Subtract,
    Join,
    Equal,
    Unequal,
    Less,
    Greater,
    LessEqual,
    GreaterEqual,
    Is,
    And,
    Or,
    Xor
};

any QarScriptCalculate(QarScriptOperator operation, const any& left, const any& right);
// Joins to the first, which isn't copied.
void QarScriptAppend(any& text, const any& more);
any QarScriptInvert(const any& value);
