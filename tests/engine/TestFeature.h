#pragma once

#include "QarISpecObject.h"
#include "QarIZebParm.h"

// Features as searches meet them. Each late type is a type of the language, too: "TestHole" and "TestSlot" are kinds of
// "TestShape". All publish their children.
QarISpecObject_var MakeFeature(const char* lateType, const char* name, const QarISpecObject_var& father = NULL_var);

// A length that is a feature.
QarIZebParm_var MakeStoredLength(const char* name, double value, const QarISpecObject_var& father);
