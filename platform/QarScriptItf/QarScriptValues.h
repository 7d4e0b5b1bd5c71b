#pragma once

#include "any.h"

#include <span>

// Calculates with the values of scripts. What can't be done throws a QarScriptError without line. An object stands for
// its default member wherever a value is needed.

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
any QarScriptNegate(const any& value);
any QarScriptInvert(const any& value);
// Of a condition.
bool QarScriptIsTrue(const any& value);

// What the default member of an object gives; any other value as it is.
any QarScriptValueOf(const any& value);
// By the conversions of VariantChangeType.
int QarScriptToInteger(const any& value);
double QarScriptToReal(const any& value);
QarUnicodeString QarScriptToText(const any& value);
// An integer if it is one within 32 bits, else a real.
any QarScriptWhole(double value);

// A function that every script has.
struct QarScriptBuiltin {
    const char* name;     // in small letters
    unsigned least, most; // number of arguments
    any (*call)(std::span<const any> arguments);
};
// The name in small letters; null for none.
const QarScriptBuiltin* QarFindScriptBuiltin(const QarUnicodeString& name);
