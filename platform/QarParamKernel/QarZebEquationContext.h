#pragma once

#include "QarZebDictionary.h"

// Gives the language its dictionary.
class QarZebEquationContext
{
  public:
    static QarZebDictionary* GetDictionary();
};
