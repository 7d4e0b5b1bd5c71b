#pragma once

#include "QarDuvError.h"

// The library of a function in the index can't be loaded. Never shown.
class QarJuxMethodNotLoadableFromIndex : public QarDuvError
{
    QAR_ERROR(QarJuxMethodNotLoadableFromIndex, QarDuvError)
  public:
    explicit QarJuxMethodNotLoadableFromIndex(const QarUnicodeString& function);
};
