#pragma once

#include "QarBaseDispatch.h"

// What scripts start from.
class AutoInit
{
  public:
    // The application as scripts see it, also in batch. With one reference for the caller.
    static QarBaseDispatch* GetApplication();
    // Makes the members of all objects known to scripts. Their tables are always there.
    static void LoadTypeLibs(int) {}
};
