#pragma once

#include "QarUnicodeString.h"

#include <initializer_list>

// Text of the kernel's own catalog.
QarUnicodeString QarKernelText(const char* key, std::initializer_list<QarUnicodeString> parameters = {});
