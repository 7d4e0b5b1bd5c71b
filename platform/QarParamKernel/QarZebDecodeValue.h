#pragma once

#include "QarKnowledgeInterfaces.h"

// Reads a number and a unit written together ("10mm"); `value` is in storage units. Negative, with both untouched, when
// it doesn't read.
HRESULT QarZebDecodeValue(const QarUnicodeString& text, double& value, QarIZebMagnitude_var& magnitude);
