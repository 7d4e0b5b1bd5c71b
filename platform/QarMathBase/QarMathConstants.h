#pragma once

#include <limits>
#include <numbers>

inline constexpr double QarPI = std::numbers::pi;
// The largest finite number: where the search for a minimum starts and, negated, that for a maximum.
inline constexpr double QardoubleMax = std::numeric_limits<double>::max();
