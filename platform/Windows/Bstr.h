#pragma once

#include <string_view>

// Texts as they cross automation interfaces: UTF-16 with its length in front and a zero behind. Null is the empty text.
using OLECHAR = char16_t;
using BSTR = OLECHAR*;

// The limit for all texts together, and for all arrays of scripts. More are only made by mistake, such as a loop that
// doubles texts, and would take the memory of the whole process.
inline constexpr std::size_t QarMostTextBytes = std::size_t(1) << 28;

BSTR SysAllocStringLen(const OLECHAR* text, unsigned length);
unsigned SysStringLen(BSTR text);
void SysFreeString(BSTR text);

// Its characters, until it is changed or freed.
inline std::u16string_view QarUnitsOf(BSTR text) { return {text, SysStringLen(text)}; }

// Puts more behind a text, which isn't part of it. Many pieces take time in proportion.
void QarAppendToBSTR(BSTR& text, std::u16string_view more);
