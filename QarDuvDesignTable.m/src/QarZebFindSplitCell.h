#pragma once

#include <string_view>

// The line of a text file in which a cell begins that goes on in the next one, as spreadsheet programs write a cell
// with a line break. 0 for none. A text sheet takes each line for a row, so all others below are shifted.
int QarZebFindSplitCell(std::string_view text);
