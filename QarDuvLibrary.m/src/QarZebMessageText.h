#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

#include <optional>

// Builds a text for the user from the argument at `position` and the values behind it. "#" stands for the next value
// and
// "|" for a line end; values that find no "#" stand at the end. An argument that is missing or unset is an error of the
// function; nothing is built then.
std::optional<QarUnicodeString> QarZebBuildMessageText(QarListValQarBaseUnknown_var* arguments, int position,
                                                       const char* function, const QarZebEvalContext* context);
