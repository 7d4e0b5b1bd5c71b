/*
 * Counts the users of OLE; the count before a call decides its status.
 */
#include "Ole.h"

#include <cstdlib>

namespace
{
int users = 0;
}

HRESULT OleInitialize(void*) { return users++ ? S_FALSE : S_OK; }
void OleUninitialize() { --users; }

void* CoTaskMemAlloc(std::size_t bytes) { return std::malloc(bytes); }
void CoTaskMemFree(void* memory) { std::free(memory); }
