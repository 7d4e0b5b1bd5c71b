#pragma once

#include "QarUnicodeString.h"

#include <string_view>

// Whether a QarUnicodeString reads these bytes as they are meant.
bool QarIsUtf8(std::string_view bytes);
// Whether a file begins like a text in UTF-16. Also without a mark: its first letter is mostly an English one, beside
// which stands an empty byte.
bool QarIsUtf16(std::string_view file);

// What stands behind the mark with which some editors begin a file.
inline std::string_view QarWithoutMark(std::string_view file)
{
    constexpr std::string_view mark = "\xEF\xBB\xBF";
    return file.substr(file.starts_with(mark) ? mark.size() : 0);
}

// The text in UTF-8, or as the file has it that it was read from. Valid until the text changes.
inline std::string_view QarBytesOf(const QarUnicodeString& text)
{
    return {text.CastToCharPtr(), static_cast<std::size_t>(text.GetLengthInByte())};
}
