#pragma once

#include <functional>
#include <string_view>

// Lets a hashed container of std::string find a text without making a std::string of it.
struct QarTextHash : std::hash<std::string_view> {
    using is_transparent = void;
};
