#pragma once

#include <string_view>

// Where a text holds another one, as `find` and `rfind` of std::u16string_view tell it. Those can take length times
// length, which no user waits for: texts that a document makes may be long, and repeat themselves. These take time by
// the sum of the lengths.
std::size_t QarFindText(std::u16string_view text, std::u16string_view sought, std::size_t from = 0);
std::size_t QarFindLastText(std::u16string_view text, std::u16string_view sought,
                            std::size_t from = std::u16string_view::npos);
