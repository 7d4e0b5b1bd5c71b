#pragma once

#include "QarDuvError.h"

// Units that don't fit. The formula is accepted all the same, so both are warnings. An advice may be empty.

// Names of two units, and of a function, or an advice.
class QarZebAssignMKS : public QarDuvError
{
    QAR_ERROR(QarZebAssignMKS, QarDuvError)
  public:
    QarZebAssignMKS(const QarUnicodeString& unit, const QarUnicodeString& other, const QarUnicodeString& function);
};

class QarZebCompareMKS : public QarDuvError
{
    QAR_ERROR(QarZebCompareMKS, QarDuvError)
  public:
    QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation, const QarUnicodeString& other,
                     const QarUnicodeString& advice = "");
};
