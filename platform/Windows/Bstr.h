#pragma once

#include <string_view>

// Texts as they cross automation interfaces: UTF-16 with its length in front and a zero behind. Null is the empty text.
using OLECHAR = char16_t;
using BSTR = OLECHAR*;

BSTR SysAllocStringLen(const OLECHAR* text, unsigned length);
unsigned SysStringLen(BSTR text);
void SysFreeString(BSTR text);

// Its characters, until it is changed or freed.
inline std::u16string_view QarUnitsOf(BSTR text) { return {text, SysStringLen(text)}; }

// Puts more behind a text, which isn't part of it. Many pieces take time in proportion.
void QarAppendToBSTR(BSTR& text, std::u16string_view more);
