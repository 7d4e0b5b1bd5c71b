#pragma once

#include "QarKnowledgeInterfaces.h"

// The name of an object among its neighbours, as paths show it: of a parameter its name or role, of all else the one
// that it has for paths, or its alias. Empty when it has none. An instance of a user-defined feature, when it is the
// hider, knows the names that its parameters have in the user's language.
QarUnicodeString QarJuxLocalName(const QarBaseUnknown_var& object, const QarBaseUnknown_var& hider = NULL_var);
