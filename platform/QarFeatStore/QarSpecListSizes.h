#pragma once

#include "QarISpecObject.h"

// Sizes of attributes, for whoever keeps what it read from one and must notice that there is more.

// All entries, and how many of them resolve. 0 when empty or absent.
int QarSpecGetListAnySize(const QarISpecObject_var& feature, const QarISpecAttrKey_var& key, int& resolved,
                          int& unresolved);
int QarSpec_ListSize(const QarBaseUnknown_var& feature, const QarISpecAttrKey_var& key);
