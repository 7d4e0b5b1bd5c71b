#pragma once

#include "QarIDocId.h"

class QarDocIdServices
{
  public:
    // Not 0: both name the same document.
    static int Compare(QarIDocId* a, QarIDocId* b);
};
