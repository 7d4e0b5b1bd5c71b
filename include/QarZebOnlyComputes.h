#pragma once

#include "QarIZebSignature.h"

class QarZebTerm;

// Whether a mathematical function does nothing but compute its value: those of random numbers have a memory.
bool QarZebOnlyComputes(const QarIZebSignature_var& function);
// Whether a tree has no calls but such functions and operators. Whoever wants to know its value may evaluate it then.
bool QarZebOnlyComputes(const QarZebTerm& tree);
