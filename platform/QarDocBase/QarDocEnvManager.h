#pragma once

#include "QarIDocEnvironment.h"

class QarDocEnvManager
{
  public:
    // "File" is the file system. The host brings others, such as data management ("MORLAN5"), as components of that
    // name. Null for one that isn't there.
    static QarIDocEnvironment_var GetEnvironment(const char* name);
};
