#pragma once

#include "QarBaseUnknown.h"

// What the suite's libraries ask of knowledge objects.
class QarZebServices
{
  public:
    // Out of its document and its father. E_FAIL when the object is no feature, or is still there afterwards.
    static HRESULT DeleteObject(const QarBaseUnknown_var& object);
};
