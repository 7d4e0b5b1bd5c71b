#pragma once

#include "QarZebParsedBody.h"

// Whether a law with these parameters is a function of one variable: the formal ones stand for that and the result, and
// whoever calls the law puts others in their places. If not, the error manager has heard why.
bool QarZebCheckLaw(const QarListValQarBaseUnknown_var& inputs, const QarListValQarBaseUnknown_var& outputs,
                    const QarListValQarBaseUnknown_var& formal);
// The same for a text that no law has yet. A text that is no such function then counts as one that doesn't parse.
void QarZebCheckLaw(QarZebParsedBody& text, const QarListValQarBaseUnknown_var& formal);
