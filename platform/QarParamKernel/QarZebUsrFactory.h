#pragma once

#include "QarIRelativeParameter.h"
#include "QarIZebParmFactory.h"
#include "QarZebUsrAny.h"

// Makes values and volatile parameters. The engine's factories of relations, expressions and functions are extensions
// of the one object.
class QarZebUsrFactory : public virtual QarIZebParmFactory
{
    QAR_CLASS(QarZebUsrFactory, QarBaseUnknown, QarIZebParmFactory)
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
    QarIZebParm_var CreateInteger(const QarUnicodeString& name, int value) override;
    QarIZebParm_var CreateReal(const QarUnicodeString& name, double value) override;
    QarIZebParm_var CreateString(const QarUnicodeString& name, const QarUnicodeString& value) override;
    QarIZebParm_var CreateBoolean(const QarUnicodeString& name, QarZeb::Boolean value) override;
    QarIZebParm_var CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                    double value) override;
    QarIZebParm_var CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                    const QarIZebInst_var& value) override;
    QarIZebParm_var CreateLength(const QarUnicodeString& name, double value) override;
    QarIZebParm_var CreateAngle(const QarUnicodeString& name, double value) override;
    QarIZebParm_var CreateEnumeration(const QarUnicodeString& name, const QarIEnumere_var& type, int value) override;
    // Null without the engine.
    QarIZebParm_var CreateList(const QarUnicodeString& name) override;
    QarIZebParm_var CreateObjectReference(const QarBaseUnknown_var& object) override;
    QarIRelativeParameter_var CreateRelativeParameter(const QarUnicodeString&) override { return NULL_var; }
    QarIZebMKSUnit_var CreateMKSUnit() override;
    QarIZebMKSUnit_var CreateMKSUnit(int dimension, int exponent) override;
};
