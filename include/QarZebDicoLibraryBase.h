#pragma once

#include "QarZebContext.h"

// Declare the built-in vocabulary of the language. The method dictionary runs them through the type library
// "QarZebDicoBaseMath", again after each reset.

// Operators, functions on texts, objects, lists and so on, and the types of pointers.
class QarZebDicoLibraryBase : public QarZebContext
{
  public:
    void Add() const;
};

// Mathematical functions and the constants.
class QarZebDicoLibraryMath : public QarZebContext
{
  public:
    void Add() const;
};
