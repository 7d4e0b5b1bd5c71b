/*
 * Allocates, grows and frees texts as one block: a 32-bit length, the characters, a closing zero.
 * Making and appending both go through Resize, which keeps the running total that the common limit
 * is checked against. Block sizes aren't stored but worked out again from the length.
 */
#include "Bstr.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstdlib>
#include <new>
#include <stdexcept>

namespace
{
// Four bytes for the length keep the characters aligned. A long text has room to grow.
std::size_t BytesFor(std::size_t length)
{
    // A length of 5 takes 4 + 6 * 2 = 16 bytes; one of 1500 needs 1501 units, rounded up to 2048,
    // so 4100 bytes.
    constexpr std::size_t longText = 1024;
    const std::size_t units = length + 1;
    return sizeof(std::uint32_t) + (units < longText ? units : std::bit_ceil(units)) * sizeof(OLECHAR);
}

std::size_t usedBytes = 0;

BSTR Resize(BSTR text, std::size_t length)
{
    auto* memory = text ? reinterpret_cast<std::uint32_t*>(text) - 1 : nullptr;
    // Must be read before the new length overwrites the old one.
    const std::size_t former = text ? BytesFor(SysStringLen(text)) : 0, needed = BytesFor(length);
    if (needed != former) {
        const std::size_t others = usedBytes - former;
        if (others + needed > QarMostTextBytes) throw std::length_error("too much text");
        // If realloc fails, the old block and the total are still as they were.
        memory = static_cast<std::uint32_t*>(std::realloc(memory, needed));
        if (!memory) throw std::bad_alloc();
        usedBytes = others + needed;
    }
    *memory = static_cast<std::uint32_t>(length);
    const BSTR result = reinterpret_cast<BSTR>(memory + 1);
    result[length] = 0;
    return result;
}
} // namespace

BSTR SysAllocStringLen(const OLECHAR* text, unsigned length)
{
    const BSTR result = Resize(nullptr, length);
    if (text)
        std::copy_n(text, length, result);
    else
        std::fill_n(result, length, u'\0');
    return result;
}

void QarAppendToBSTR(BSTR& text, std::u16string_view more)
{
    const unsigned length = SysStringLen(text);
    text = Resize(text, length + more.size());
    std::ranges::copy(more, text + length);
}

unsigned SysStringLen(BSTR text) { return text ? reinterpret_cast<std::uint32_t*>(text)[-1] : 0; }

void SysFreeString(BSTR text)
{
    if (!text) return;
    usedBytes -= BytesFor(SysStringLen(text));
    std::free(reinterpret_cast<std::uint32_t*>(text) - 1);
}
