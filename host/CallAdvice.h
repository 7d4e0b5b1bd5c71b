#pragma once

#include "QarZebParsedBody.h"

#include <string>
#include <vector>

// What to write instead in a call without a document, in which only the text computes. Empty where that can't be told.

// For an argument that is no value but a formula, as the end of a message. It may name the other arguments.
std::string AdviceOnArgument(const QarUnicodeString& argument, const std::vector<std::string>& all);
// For a text over these parameters that can't be read: a parameter that takes its value, or a rule that chooses one.
std::string AdviceOnText(const QarZebParsedBody& text, const QarListValQarBaseUnknown_var& parameters);
