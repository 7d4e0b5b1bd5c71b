#pragma once

#include "QarInterface.h"
#include "QarStatus.h"

// Makes an object by the name of its late type or class, and gives the interface with one reference for the caller.
// E_FAIL and null when nobody knows the name or the object doesn't answer the interface, which is ordinary.
HRESULT QarInstantiateComponent(const char* name, const IID& id, void** object);
