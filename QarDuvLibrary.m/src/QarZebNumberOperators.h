#pragma once

#include "QarIZebParm.h"
#include "QarZebEvaluatorBase.h"

// An operator on two numbers, or on one, which then stands for both. Both ways compute the same: `run` for the values
// of any parameters is false where the operator isn't defined, and writes nothing then.
struct QarZebNumberOperator {
    QarZebEvaluatorBase::Id id;
    bool (*run)(const QarIZebInst& first, const QarIZebInst& second, QarIZebParm& result);
    QarZebPlainOperation compute;
    void (*runUnset)(QarIZebParm& result); // an operand has no value

    // Null for the operations on other values.
    static const QarZebNumberOperator* Of(QarZebEvaluatorBase::Id id);
};

// Why a power doesn't exist: key and English text of the message.
struct QarZebPowerError {
    const char *key, *text;

    // Null when it exists.
    static const QarZebPowerError* Of(double base, double exponent);
};
