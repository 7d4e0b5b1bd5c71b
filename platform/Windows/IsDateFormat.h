#pragma once

#include <string_view>

// Whether a cell with this number format, such as "yyyy\-mm\-dd" or "h:mm", shows its number as a date or time of day.
bool IsDateFormat(std::string_view format);
