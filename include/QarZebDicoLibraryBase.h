#pragma once

#include "QarZebContext.h"

// Declares the base of the language's built-in vocabulary. The method dictionary runs it through the type library
// "QarZebDicoBaseMath", again after each reset.
class QarZebDicoLibraryBase : public QarZebContext
{
  public:
    void Add() const;
};
