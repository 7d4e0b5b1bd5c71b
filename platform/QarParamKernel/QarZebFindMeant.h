#pragma once

#include "QarUnicodeString.h"

// What a user means who types something that doesn't exist, written as it has to be. Empty when that can't be told.

// Also for the symbol of a unit.
QarUnicodeString QarZebFindMeantType(const QarUnicodeString& written);
// For a sign that keyboards don't have, such as "≤". Null for others.
const char* QarZebFindMeantSign(std::u16string_view written);
