#pragma once

#include "QarIDocEnvironment.h"

class QarDocEnvManager
{
  public:
    // "File", the file system. Null for one that isn't there.
    static QarIDocEnvironment_var GetEnvironment(const char* name);
};
