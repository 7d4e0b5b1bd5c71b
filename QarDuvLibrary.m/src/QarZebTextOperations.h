#pragma once

#include "QarIZebMagnitude.h"
#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// Whether an evaluation made a text that is too long, which is an error: a loop can double a text until no memory holds
// it.
bool QarZebIsTooLong(std::u16string_view text, const QarZebEvalContext* context);

// Gives the result a text that an evaluation made, unless that is too long.
void QarZebGiveText(QarIZebParm& result, const QarUnicodeString& text, const QarZebEvalContext* context);

// The magnitude of that name, in any case of letters. Null, with an error, when there is none.
QarIZebMagnitude_var QarZebFindMagnitude(const QarUnicodeString& name, const QarZebEvalContext* context);
