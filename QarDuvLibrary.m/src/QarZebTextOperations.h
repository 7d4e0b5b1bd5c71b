#pragma once

#include "QarIZebMagnitude.h"
#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// Gives the result a text that an evaluation made. One that is too long gives nothing and an error: a loop can double a
// text until no memory holds it.
void QarZebGiveText(QarIZebParm& result, const QarUnicodeString& text, const QarZebEvalContext* context);

// The magnitude of that name, in any case of letters. Null, with an error, when there is none.
QarIZebMagnitude_var QarZebFindMagnitude(const QarUnicodeString& name, const QarZebEvalContext* context);
