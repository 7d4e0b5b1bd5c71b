#pragma once

#include "QarIZebParm.h"
#include "QarZebEvalContext.h"

#include <optional>

// Texts for the user, made of a text with places and of the values that fill them.

// What a value adds to a text: a text as it is, anything else as it is displayed.
QarUnicodeString QarZebMessagePiece(const QarIZebParm_var& value);

// The text is the argument at `position`, its values follow. "#" stands for the next value and "|" for a line end;
// values that find no "#" stand at the end. Without a text, that is an error of the function, and the result is empty.
std::optional<QarUnicodeString> QarZebBuildMessageText(QarListValQarBaseUnknown_var* arguments, int position,
                                                       const char* function, const QarZebEvalContext* context);
