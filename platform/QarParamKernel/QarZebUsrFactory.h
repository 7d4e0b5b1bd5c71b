#pragma once

#include "QarZebParmFactoryBase.h"
#include "QarZebUsrAny.h"

// Makes values and volatile parameters. The engine's factories of relations, expressions and functions are extensions
// of the one object.
class QarZebUsrFactory : public QarZebParmFactoryBase
{
    QAR_CLASS(QarZebUsrFactory, QarZebParmFactoryBase)
  public:
    // Never null.
    static QarZebUsrFactory* Current();

    // The overload decides the type: 3.0 stays a Real. A text handed to a parameter of another type is read as its
    // value, with unit.
    QarIZebInst_var Bind(QarZeb::Boolean value);
    QarIZebInst_var Bind(int value);
    QarIZebInst_var Bind(double value);
    QarIZebInst_var Bind(const QarUnicodeString& value);
    template <std::same_as<bool> Value>
    QarIZebInst_var Bind(Value) = delete; // would be an integer
    // The type's default value.
    QarIZebInst_var Bind(const QarIZebType_var& type);
    // In storage units.
    QarIZebInst_var Bind(const QarIZebType_var& type, double value);
    QarIZebInst_var Bind(const QarIZebMagnitude_var& magnitude, double value);
    // Independent. Null for null.
    QarIZebInst_var CopyValue(const QarIZebInst_var& value);
    // Of the value's type.
    QarIZebParm_var CreateVolatileParm(const QarUnicodeString& name, const QarIZebInst_var& value,
                                       QarZeb::Boolean flag);

    QarIZebParm_var CreateParm(const QarIZebType_var& type, const QarUnicodeString& name) override;

  private:
    QarIZebParm_var Make(const QarUnicodeString& name, const QarIZebInst_var& value) override
    {
        return CreateVolatileParm(name, value, QarZeb::False);
    }
};
