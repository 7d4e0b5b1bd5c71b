#pragma once

#include "QarISpecObject.h"

// The relations that take part in the update of their part: a list on the part's parameter root, each once, in the
// order in which they came. The update of the root builds them.
class QarZebRelationsToUpdate
{
  public:
    // S_FALSE when it was there already, E_FAIL outside parts.
    static HRESULT Add(const QarISpecObject_var& relation);
    // E_FAIL when the part has no such list.
    static HRESULT Remove(const QarISpecObject_var& relation);
    static int Has(const QarISpecObject_var& relation);
};
