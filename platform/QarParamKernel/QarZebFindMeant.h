#pragma once

#include "QarUnicodeString.h"

// What a user means who types something that doesn't exist, written as it has to be. Empty when that can't be told.

QarUnicodeString QarZebFindMeantType(const QarUnicodeString& written);
