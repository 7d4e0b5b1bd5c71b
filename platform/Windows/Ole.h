#pragma once

#include "QarStatus.h"

#include <cstddef>

// S_OK the first time, then S_FALSE. Each success owes one OleUninitialize.
HRESULT OleInitialize(void* reserved);
void OleUninitialize();

// Null when there is no memory.
void* CoTaskMemAlloc(std::size_t bytes);
void CoTaskMemFree(void* memory);
