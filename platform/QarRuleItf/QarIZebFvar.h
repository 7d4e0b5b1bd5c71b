#pragma once

#include "QarIZebTerm.h"
#include "QarKnowledgeInterfaces.h"

// A formal variable: argument, local variable, constant or result. Unlike other nodes it replaces its parameter when a
// result is set, instead of valuating it.
class QarIZebFvar : public virtual QarIZebTerm
{
    QAR_INTERFACE_CLASS(QarIZebFvar)

    virtual QarUnicodeString Name() const = 0;
    // Name of the parameter bound now.
    virtual QarUnicodeString RelativeName(const QarIParmPublisher_var& publisher) const = 0;
    virtual void Rename(const QarUnicodeString& name) = 0;
    // Argument that it was made from; null for locals and constants.
    virtual QarIZebArg_var Argument() const = 0;
    virtual QarZeb::Boolean IsSet() const = 0;
    // Bound from outside the expression.
    virtual QarZeb::Boolean IsOutside() const = 0;
    virtual QarIZebInst_var Value() const = 0;
    virtual QarZeb::Boolean IsConst() const = 0;
    virtual void Valuate(const QarIZebInst_var& value) = 0;
    // Binds the parameter in the current layer.
    virtual void Assign(const QarIZebParm_var& parameter) = 0;
    virtual void Unset() = 0;
    // Empty.
    virtual QarUnicodeString Family() const = 0;
    // No effect.
    virtual void SetFamily(const QarUnicodeString& family) = 0;
    // Unit in which Show writes the value, or null.
    virtual QarIZebUnit_var Unit() const = 0;
    virtual void SetUnit(const QarIZebUnit_var& unit) = 0;
};
