#pragma once

#include "QarUnicodeString.h"

#include <string>
#include <vector>

// For a call without a document, in which only its text computes: what to write there in place of an argument that is a
// formula, as the end of a message. It may name the other arguments. Empty for what is none.
std::string AdviceOnArgument(const QarUnicodeString& argument, const std::vector<std::string>& all);
