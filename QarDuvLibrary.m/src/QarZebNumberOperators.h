#pragma once

#include "QarIZebParm.h"
#include "QarZebEvaluatorBase.h"

// An operator on two numbers, or on one, which then stands for both. It computes the same for the values of any
// parameters and for those that the tree walk finds where they lie. False where it isn't defined; nothing is written.
struct QarZebNumberOperator {
    QarZebEvaluatorBase::Id id;
    bool (*run)(const QarIZebInst& first, const QarIZebInst& second, QarIZebParm& result);
    QarZebPlainOperation runInPlace;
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
