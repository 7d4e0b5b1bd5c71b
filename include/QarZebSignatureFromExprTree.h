#pragma once

#include "QarIAttributesDescription.h"
#include "QarIZebFvar.h"

// The operands of a call that is being resolved. The method dictionary asks it about variables that have no type yet.
// Operands count from 1.
class QarZebSignatureFromExprTree
{
  public:
    virtual ~QarZebSignatureFromExprTree() = default;

    // Null when the operand is no variable.
    virtual QarIZebFvar_var GetFvar(int i) = 0;
    virtual QarZeb::Boolean CanBeValuatedBy(int i, const QarIZebType_var& type) = 0;
    // Whether the variable may still get that type.
    virtual QarZeb::Boolean IsSupporting(int i, const QarIZebType_var& type) = 0;
    virtual void SetExpectedType(const QarIZebFvar_var& variable, const QarIZebType_var& type) = 0;
    // The type that knows the attribute. The caller deletes the information.
    virtual QarIAttributesDescription_var FindAttributesDescription(int i, const QarUnicodeString& attribute,
                                                                    QarAttributeInfos*& information) = 0;
};
