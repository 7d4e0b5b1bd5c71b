/*
 * Implements the creation interface once for different kinds of factory. A derived class supplies
 * Make, through which the scalar, enumeration and number-valued dimension creators pass.
 * CreateLength and CreateAngle reach it by way of CreateDimension.
 */
#pragma once

#include "QarIRelativeParameter.h"
#include "QarIZebLinkableAtom.h"
#include "QarIZebParm.h"
#include "QarIZebParmFactory.h"

// What volatile and stored parameters are made with. A factory adds how it makes one.
class QarZebParmFactoryBase : public virtual QarIZebParmFactory
{
    QAR_CLASS(QarZebParmFactoryBase, QarBaseUnknown, QarIZebParmFactory)
  public:
    QarIZebParm_var CreateInteger(const QarUnicodeString& name, int value) override;
    QarIZebParm_var CreateReal(const QarUnicodeString& name, double value) override;
    QarIZebParm_var CreateString(const QarUnicodeString& name, const QarUnicodeString& value) override;
    QarIZebParm_var CreateBoolean(const QarUnicodeString& name, QarZeb::Boolean value) override;
    // Null without a magnitude. The number is in storage units.
    QarIZebParm_var CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                    double value) override;
    // A null value is accepted and leaves the new parameter without an assignment.
    QarIZebParm_var CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                    const QarIZebInst_var& value) override;
    QarIZebParm_var CreateLength(const QarUnicodeString& name, double value) override;
    QarIZebParm_var CreateAngle(const QarUnicodeString& name, double value) override;
    // Null without an enumeration type.
    QarIZebParm_var CreateEnumeration(const QarUnicodeString& name, const QarIEnumere_var& type, int value) override;
    // Null without the engine.
    QarIZebParm_var CreateList(const QarUnicodeString& name) override;
    // Null when this object doesn't answer the relation factory interface.
    QarIZebSheet_var CreateSheet(const QarUnicodeString& path, int kind) override;
    QarIZebParm_var CreateObjectReference(const QarBaseUnknown_var& object) override;
    QarIZebParm_var CreateTechno(const QarIZebType_var& type, const QarUnicodeString& name,
                                 const QarUnicodeString& path, const QarIZebParm_var& final) override;
    QarIZebLinkableAtom_var CreateLinkableAtom(const QarBaseUnknown_var& object) override;
    // Null for whatever name is given, so callers have to test the result.
    QarIRelativeParameter_var CreateRelativeParameter(const QarUnicodeString&) override { return NULL_var; }
    QarIZebMKSUnit_var CreateMKSUnit() override;
    QarIZebMKSUnit_var CreateMKSUnit(int dimension, int exponent) override;
    // Does nothing, so calling it early, late or repeatedly makes no difference.
    void InitDictionary() override {}

  private:
    // A parameter of the value's type.
    virtual QarIZebParm_var Make(const QarUnicodeString& name, const QarIZebInst_var& value) = 0;
};
