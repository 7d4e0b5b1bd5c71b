#pragma once

#include "QarIContainer.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"

// The container of a document that all tests of the process share.
QarIContainer_var TestContainer();

// A new feature in it. The late type may be one that only the test knows, with a base whose extensions it has, too.
QarISpecObject_var MakeStored(const char* lateType, const char* base, const char* name);

// Makes the child the last of that list of its father, who gets the list when it is missing. Gives the child back.
QarISpecObject_var AddChild(const QarISpecObject_var& father, const char* list, const QarISpecObject_var& child);
