#pragma once

#include <string_view>

// A terminal keeps only the first 4095 bytes of a line that is typed or pasted, and drops the rest in silence. Programs
// that edit lines themselves can hand over longer ones.

// Whether that may have happened to a line of the text, which comes from standard input.
bool HasCutLine(std::string_view text);
