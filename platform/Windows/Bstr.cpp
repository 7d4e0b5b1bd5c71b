#include "Bstr.h"

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <new>

BSTR SysAllocStringLen(const OLECHAR* text, unsigned length)
{
    // Four bytes for the length keep the characters aligned.
    auto* memory =
        static_cast<std::uint32_t*>(std::malloc(sizeof(std::uint32_t) + (std::size_t(length) + 1) * sizeof(OLECHAR)));
    if (!memory) throw std::bad_alloc();
    *memory = length;
    BSTR result = reinterpret_cast<BSTR>(memory + 1);
    if (text)
        std::copy_n(text, length, result);
    else
        std::memset(result, 0, length * sizeof(OLECHAR)); // long texts are joined often
    result[length] = 0;
    return result;
}

unsigned SysStringLen(BSTR text) { return text ? reinterpret_cast<std::uint32_t*>(text)[-1] : 0; }

void SysFreeString(BSTR text)
{
    if (text) std::free(reinterpret_cast<std::uint32_t*>(text) - 1);
}
