#pragma once

#include <string_view>

// Whether a QarUnicodeString reads these bytes as they are meant.
bool QarIsUtf8(std::string_view bytes);
// Whether a file begins like a text in UTF-16. Also without a mark: its first letter is mostly an English one, beside
// which stands an empty byte.
bool QarIsUtf16(std::string_view file);
