#pragma once

#include "QarUnicodeString.h"

// What keeps a value from being a number, as far as that can be told: the end of a message, or nothing.
QarUnicodeString QarZebFindSlip(const QarUnicodeString& value);
