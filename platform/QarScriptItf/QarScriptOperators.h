#pragma once

#include "any.h"

// What operators do with the values of scripts. What can't be done throws a QarScriptError without line.

enum class QarScriptOperator : unsigned char {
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

// Whether it compares, which gives True or False.
inline bool QarScriptCompares(QarScriptOperator operation)
{
    return operation >= QarScriptOperator::Equal && operation <= QarScriptOperator::GreaterEqual;
}

any QarScriptCalculate(QarScriptOperator operation, const any& left, const any& right);
// Joins to the first, which isn't copied.
void QarScriptAppend(any& text, const any& more);
any QarScriptInvert(const any& value);

// "\" or "Mod", which calculate with whole numbers, and what scripts write instead for others.
struct QarScriptInstead {
    const char *sign, *instead;
};
QarScriptInstead QarScriptWithFractions(QarScriptOperator operation);
