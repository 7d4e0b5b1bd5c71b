#pragma once

#include "QarIContainer.h"
#include "QarISpecAttrAccess.h"
#include "QarISpecObject.h"

// Where the objects of a test live. The smallest place that serves it is the best one:
//  - TestContainer, here: single features, whose attributes and extensions matter, but no relations between them.
//  - KnownDocument: a whole document with relations made from texts. It is updated, undone, saved and opened again.
//  - ScriptedDocument: a KnownDocument that scripts see, too.
//  - RunCommand in the tests of the host: what a user types and reads.

// The container of a document that is open until the test ends.
QarIContainer_var TestContainer();
void CloseTestContainer();

// A new feature in it. The late type may be one that only the test knows, with a base whose extensions it has, too.
QarISpecObject_var MakeStored(const char* lateType, const char* base, const char* name);

// Makes the child the last of that list of its father, who gets the list when it is missing. Gives the child back.
QarISpecObject_var AddChild(const QarISpecObject_var& father, const char* list, const QarISpecObject_var& child);
