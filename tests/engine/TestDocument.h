#pragma once

#include "QarIContainer.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"

// The container of a document that all tests of the process share.
QarIContainer_var TestContainer();

// A new feature in it. The late type may be one that only the test knows, with a base whose extensions it has, too.
QarISpecObject_var MakeStored(const char* lateType, const char* base, const char* name);
