#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

#include <optional>

// Builds a text for the user from the argument at `position` and the values behind it. "#" stands for the next value,
// "|" for a line end; values that find no "#" stand at the end. When the argument is missing or unset, the function
// gets an error and no text.
std::optional<QarUnicodeString> QarZebBuildMessageText(QarListValQarBaseUnknown_var* arguments, int position,
                                                       const char* function, const QarZebEvalContext* context);
