#pragma once

#include "QarZebParseException.h"

// A constant stands where a function would write its result.
class QarZebConstantModified : public QarZebParseException
{
    QAR_ERROR(QarZebConstantModified, QarZebParseException)
  public:
    QarZebConstantModified(const QarUnicodeString& kind, const QarUnicodeString& name, int position, int line);
};
