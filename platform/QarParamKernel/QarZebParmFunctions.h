#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"

// Questions about a parameter that don't depend on its value.

// In no document. Volatile parameters are compared by value, others by identity.
inline int QarZeb_IsVolatile(const QarIZebParm_var& parameter) { return !QarISpecObject_var(parameter); }

// Whether it is stored without being a feature, which no parameter is here.
inline int QarZeb_IsNewLitt(const QarIZebParm_var&) { return 0; }
