#pragma once

#include <string>

// What a cell shows for a number of days, when its format is for dates: "2024-01-31", "12:30:00" or both. Empty when it
// is beyond all dates.
std::string DateText(double days, bool beginsIn1904);
