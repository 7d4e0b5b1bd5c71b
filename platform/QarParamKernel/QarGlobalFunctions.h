#pragma once

#include "QarITypeDictionary.h"

class QarGlobalFunctions
{
  public:
    // Types and functions by package. One for the process.
    static QarITypeDictionary_var GetTypeDictionary();
};
