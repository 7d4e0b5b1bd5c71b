#pragma once

#include "QarBaseUnknown.h"

// Gives the services of data management the session that they work for.
class QarOmbSessionContextFactory
{
  public:
    static QarOmbSessionContextFactory* GetSessionContextFactory();
    // With one reference for the caller.
    QarBaseUnknown* GetDefaultSessionContext();
};
