#pragma once

#include "QarDuvError.h"

// Units that don't fit. The formula is accepted all the same, so both are warnings.

// The way out when one of the two is a plain number; else nothing.
QarUnicodeString QarZebTellMissingUnit(const QarUnicodeString& unit, const QarUnicodeString& other);

// Names of two units, and of a function, or the way out, or nothing.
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
    QarZebCompareMKS(const QarUnicodeString& unit, const QarUnicodeString& operation, const QarUnicodeString& other);
};
