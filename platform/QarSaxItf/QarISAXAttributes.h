#pragma once

#include "QarUnicodeString.h"

// The attributes of an element that is being read, from 0. Gone when the handler returns.
class QarISAXAttributes
{
  public:
    virtual int GetLength() const = 0;
    virtual QarUnicodeString GetName(int i) const = 0;
    virtual QarUnicodeString GetValue(int i) const = 0;

  protected:
    ~QarISAXAttributes() = default;
};
