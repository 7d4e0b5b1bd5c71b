#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

// Whether the text that makes the present call goes on with the value of that argument: a variable that it reads again,
// or that it gives back. A script that is called gets a copy, which is all that it can change.
bool QarZebAwaitsChange(const QarIZebParm_var& argument, const QarZebEvalContext* context);
