#pragma once

#include <string_view>

// Whether a QarUnicodeString reads these bytes as they are meant.
bool QarIsUtf8(std::string_view bytes);
