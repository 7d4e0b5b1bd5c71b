#pragma once

#include "QarBaseDispatch.h"

// What scripts start from.
class AutoInit
{
  public:
    // The application as scripts see it, also in batch. With one reference for the caller.
    static QarBaseDispatch* GetApplication();
};
