#pragma once

#include "Bstr.h"
#include "QarStatus.h"

// Texts between UTF-16 and the system's code page, 0, which is the narrow form of QarUnicodeString.
//
// Both answer how much was written, or 0 and leave the reason. A length of -1 counts up to the closing zero and takes
// it along; a size of 0 only asks how much it will be.
int MultiByteToWideChar(unsigned codePage, unsigned flags, const char* text, int bytes, OLECHAR* out, int size);
int WideCharToMultiByte(unsigned codePage, unsigned flags, const OLECHAR* text, int length, char* out, int size,
                        const char* replacement, int* replaced);

inline constexpr unsigned ERROR_INVALID_PARAMETER = 87, ERROR_INSUFFICIENT_BUFFER = 122;
unsigned GetLastError();
constexpr HRESULT HRESULT_FROM_WIN32(unsigned error)
{
    return error ? static_cast<HRESULT>(0x80070000u + error) : S_OK;
}
