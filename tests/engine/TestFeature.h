#pragma once

#include "QarIParmPublisher.h"
#include "QarISpecObject.h"
#include "QarIZebParm.h"

// Features of a document as searches meet them. Each late type is a type of the language, too: "TestHole", "TestSlot"
// and "TestBore" are kinds of "TestShape". All publish their children.
QarISpecObject_var MakeFeature(const char* lateType, const char* name, const QarISpecObject_var& father = NULL_var);

// A stored parameter below that feature.
QarIZebParm_var MakeStoredLength(const char* name, double value, const QarIParmPublisher_var& father);
