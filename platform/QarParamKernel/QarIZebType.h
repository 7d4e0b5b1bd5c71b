#pragma once

#include "QarKnowledgeInterfaces.h"

// A type: one object, compared by identity. The same object answers QarIType (and back), a magnitude QarIZebMagnitude,
// an enumeration QarIEnumere, a type with attributes QarIAttributesDescription.
class QarIZebType : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebType)

    // Key under which every door finds the type. Written into declarations, documents and signature texts, and read
    // back.
    virtual QarUnicodeString Name() const = 0;
    // As UserName.
    virtual QarUnicodeString Show() const = 0;
    // Label for messages.
    virtual QarUnicodeString UserName() const = 0;
    // The type itself. Asked when a parameter is bound to an argument, and by the import.
    virtual QarIZebType_var GetValueType() const = 0;
    // The magnitude's shared unit; for Real and Integer the plain number; else the unknown unit.
    virtual QarIZebMKSUnit_var MKS() const = 0;
    // The same type.
    virtual QarZeb::Boolean Isa(const QarIZebType_var& type) const = 0;
    // Unknown name: False.
    virtual QarZeb::Boolean IsaKindOf(const QarUnicodeString& name) const = 0;
    // Reflexive and transitive. Null: False for the kernel's types, an error for the engine's. The engine's know no
    // kind above Feature.
    virtual QarZeb::Boolean IsaKindOf(const QarIZebType_var& type) const = 0;
    // Kind of that type: an Integer is real, too.
    virtual QarZeb::Boolean IsaReal() const = 0;
    virtual QarZeb::Boolean IsaBoolean() const = 0;
    virtual QarZeb::Boolean IsaInteger() const = 0;
    virtual QarZeb::Boolean IsaString() const = 0;
    // Real for Dimension and every magnitude, else the type itself. A formula's body is matched with its target by it,
    // "set" with its variable, and two operands with each other: Length = a + b has a body of type Real.
    virtual QarIZebType_var BaseType() const { return GetValueType(); }
};
