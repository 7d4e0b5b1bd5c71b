#pragma once

#include "QarIZebMagnitude.h"
#include "QarIZebParm.h"
#include "QarZebArguments.h"
#include "QarZebEvaluatorBase.h"

// An operator or method on texts.
struct QarZebTextOperation {
    QarZebEvaluatorBase::Id id;
    void (*run)(const QarZebArguments& arguments, QarIZebParm& result, const QarZebEvalContext* context);
    void (*runUnset)(QarIZebParm& result); // an operand has no value

    // Null for the operations on other values.
    static const QarZebTextOperation* Of(QarZebEvaluatorBase::Id id);
};

// Gives the result a text that an evaluation made. One that is too long gives nothing and an error: a loop can double a
// text until no memory holds it.
void QarZebGiveText(QarIZebParm& result, const QarUnicodeString& text, const QarZebEvalContext* context);

// The magnitude of that name, in any case of letters. Null, with an error, when there is none.
QarIZebMagnitude_var QarZebFindMagnitude(const QarUnicodeString& name, const QarZebEvalContext* context);
