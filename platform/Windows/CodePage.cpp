/*
 * Converts between UTF-16 and the narrow form by way of QarUnicodeString. Given turns pointer and
 * length into a view, and Write answers the size of the converted text or copies it out. Failures
 * return 0 and leave a code that later successes don't clear.
 */
#include "CodePage.h"

#include "QarIsUtf8.h"
#include "QarUnicodeString.h"

#include <algorithm>

namespace
{
unsigned lastError = 0;

int Fail(unsigned error)
{
    lastError = error;
    return 0;
}

// The text with its closing zero where the length asks for it; empty for bad arguments.
template <class Character>
std::basic_string_view<Character> Given(unsigned codePage, const Character* text, int length)
{
    if (codePage || !text || length < -1) return {};
    if (length >= 0) return {text, static_cast<std::size_t>(length)};
    // "ab" gives 3 units, so the zero is converted too.
    return {text, std::char_traits<Character>::length(text) + 1};
}

template <class Character>
int Write(std::basic_string_view<Character> text, Character* out, int size)
{
    const int length = static_cast<int>(text.size());
    // Comes before the buffer is looked at, so that a mere question for the size may pass null.
    if (size == 0) return length;
    if (size < length || !out) return Fail(ERROR_INSUFFICIENT_BUFFER);
    std::ranges::copy(text, out);
    return length;
}
} // namespace

int MultiByteToWideChar(unsigned codePage, unsigned, const char* text, int bytes, OLECHAR* out, int size)
{
    const std::string_view given = Given(codePage, text, bytes);
    // A length of 0 ends here too, as its view is empty.
    if (given.empty()) return Fail(ERROR_INVALID_PARAMETER);
    return Write(QarUnicodeString(given).Units(), out, size);
}

int WideCharToMultiByte(unsigned codePage, unsigned, const OLECHAR* text, int length, char* out, int size, const char*,
                        int* replaced)
{
    const std::u16string_view given = Given(codePage, text, length);
    if (given.empty()) return Fail(ERROR_INVALID_PARAMETER);
    if (replaced) *replaced = 0; // UTF-8 has every character
    const QarUnicodeString narrowed(given);
    return Write(QarBytesOf(narrowed), out, size);
}

unsigned GetLastError() { return lastError; }
