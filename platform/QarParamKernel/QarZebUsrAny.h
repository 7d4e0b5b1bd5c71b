#pragma once

#include "QarZebInst.h"

// An untyped value for attribute writes, recognised by its class name. What it is written to decides what it means.
class QarZebUsrAny : public QarZebInst
{
    QAR_CLASS(QarZebUsrAny, QarZebInst)
  public:
    explicit QarZebUsrAny(int value) : QarZebInst(value) {}
    explicit QarZebUsrAny(QarZeb::Boolean value) : QarZebInst(value) {}
    explicit QarZebUsrAny(const QarUnicodeString& value) : QarZebInst(value) {}
    // Null: NULL.
    explicit QarZebUsrAny(const QarBaseUnknown_var& value) : QarZebInst(value) {}
    // stored 1: the number is in the own unit of whatever takes it, mm or deg; 0: storage units.
    QarZebUsrAny(double value, int stored) : QarZebInst(value) { inOwnUnit_ = stored != 0; }
    template <std::same_as<bool> Value>
    explicit QarZebUsrAny(Value) = delete; // would be an integer

    void Valuate(double value) { number_ = value; }
};
