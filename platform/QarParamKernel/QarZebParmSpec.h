#pragma once

#include "QarZebParm.h"

// A volatile parameter with an object as value. No feature, though the object may be one. Without a name of its own it
// is called as the object is, so that texts can refer to that.
class QarZebParmSpec : public QarZebParm
{
    QAR_CLASS(QarZebParmSpec, QarZebParm)
  public:
    // null True: the constant NULL, whose value has no object.
    QarZebParmSpec(const QarIZebType_var& type, const QarUnicodeString& name, QarZeb::Boolean, QarZeb::Boolean null);
    QarZebParmSpec(const QarIZebInst_var& value, const QarUnicodeString& name, QarZeb::Boolean flag)
        : QarZebParm(value, name, flag)
    {
    }

    QarUnicodeString Name() const override;

    // The bits 1 and 2 belong to assignments.
    int _flags = 0;
};
