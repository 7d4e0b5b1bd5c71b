#pragma once

#include "QarIParmDictionary.h"

class QarZebGlobalFunctions
{
  public:
    // Magnitudes and units by name. One object for the process.
    static QarIParmDictionary_var GetParmDictionary();
    // Makes volatile parameters. Never null.
    static QarIZebParmFactory_var GetVolatileFactory();
    // The engine's; null without it.
    static QarIZebFunctionFactory_var GetFunctionFactory();
};
