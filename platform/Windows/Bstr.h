#pragma once

// Texts as they cross automation interfaces: UTF-16 with its length in front and a zero behind. Null is the empty text.
using OLECHAR = char16_t;
using BSTR = OLECHAR*;

BSTR SysAllocStringLen(const OLECHAR* text, unsigned length);
unsigned SysStringLen(BSTR text);
void SysFreeString(BSTR text);
