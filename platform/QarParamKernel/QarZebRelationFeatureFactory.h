#pragma once

#include "QarZeb.h"

// The kernel's half of the factory of relations: what the engine's start sets for everybody.
class QarZebRelationFeatureFactory
{
  public:
    // 1 from the first step of the engine's start to the last step of its end. While it is 0, relations ignore events
    // and no function can be declared.
    static inline int nbinit_ = 0;
    // Names in texts stand between back quotes.
    static inline QarZeb::Boolean _pathEncadres = QarZeb::True;
};
