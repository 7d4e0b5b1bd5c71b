#pragma once

#include "QarIJuxNamingManager.h"

class QarGlobalFunctions2
{
  public:
    // Writes the names by which objects reach each other. Null without the engine.
    static QarIJuxNamingManager_var GetNamingManager();
};
