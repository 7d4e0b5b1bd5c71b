#pragma once

#include "QarIContainer.h"

class QarJUXPointerServices
{
  public:
    // Makes a stored parameter that points at an object, or at none yet.
    static HRESULT CreatePointerCont(const QarIContainer_var& container, const QarUnicodeString& name, int kind,
                                     const QarUnicodeString& typeName, const QarBaseUnknown_var& object,
                                     QarIZebParm_var& parameter);
};
