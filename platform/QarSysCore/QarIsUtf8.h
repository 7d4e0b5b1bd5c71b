#pragma once

#include "QarUnicodeString.h"

#include <string_view>

// Whether a QarUnicodeString reads these bytes as they are meant.
bool QarIsUtf8(std::string_view bytes);
// Whether a file begins like a text in UTF-16. Also without a mark: its first letter is mostly an English one, beside
// which stands an empty byte.
bool QarIsUtf16(std::string_view file);

// The text in UTF-8, or as the file has it that it was read from. Valid until the text changes.
inline std::string_view QarBytesOf(const QarUnicodeString& text)
{
    return {text.CastToCharPtr(), static_cast<std::size_t>(text.GetLengthInByte())};
}
