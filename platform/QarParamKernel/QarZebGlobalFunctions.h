#pragma once

#include "QarIParmDictionary.h"

class QarZebGlobalFunctions
{
  public:
    // Magnitudes and units by name. One object for the process.
    static QarIParmDictionary_var GetParmDictionary();
};
