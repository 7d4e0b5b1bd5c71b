#pragma once

#include "QarUnicodeString.h"

// A text that gives its value with "return", as functions of other languages do, with an assignment to that name
// instead. What comes behind such a branch gets into the other one. Where that can't be, "return" stays.
QarUnicodeString QarZebAssignReturned(QarUnicodeString text, const QarUnicodeString& result);
