#pragma once

#include "QarIContainer.h"
#include "QarIParmPublisher.h"
#include "QarISpecObject.h"

// What the engine and its tools ask of a document.
class QarJuxServices
{
  public:
    // Where the object lies that is active in the user interface. Null while there is none.
    static QarIParmPublisher_var GetLiteralsRootInUIContext(const QarISpecObject_var& feature,
                                                            const QarIContainer_var& container);
};
