#pragma once

#include "QarZebAttributesTypeImpl.h"

// A type that is also the start-up of the features that it stands for: asking one for the other's interface gives it.
class QarZebStartUpType : public QarZebAttributesTypeImpl
{
    QAR_CLASS(QarZebStartUpType, QarZebAttributesTypeImpl)
  public:
    QarZebStartUpType() : QarZebAttributesTypeImpl("", "", QarZeb::False) {}

    // Gives the start-up of that late type all that the type has.
    static QarIZebType_var Join(const char* lateType, const QarZebVolatileType& type);
};
