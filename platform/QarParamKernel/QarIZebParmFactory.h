#pragma once

#include "QarKnowledgeInterfaces.h"

// Makes parameters: stored ones when asked of a container, volatile ones when asked of
// QarParmDictionary::GetVolatileFactory(). Values are in storage units, names may be empty. Null only where told. A
// stored one has no place yet: QarIParmPublisher::Append gives it one. It stays in the document until QarDelete,
// whoever holds it.
class QarIZebParmFactory : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebParmFactory)

    // Without value. Null for a type of which none can be made.
    virtual QarIZebParm_var CreateParm(const QarIZebType_var& type, const QarUnicodeString& name) = 0;
    virtual QarIZebParm_var CreateInteger(const QarUnicodeString& name, int value) = 0;
    virtual QarIZebParm_var CreateReal(const QarUnicodeString& name, double value) = 0;
    virtual QarIZebParm_var CreateString(const QarUnicodeString& name, const QarUnicodeString& value) = 0;
    virtual QarIZebParm_var CreateBoolean(const QarUnicodeString& name, QarZeb::Boolean value) = 0;
    // Null without magnitude.
    virtual QarIZebParm_var CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                            double value) = 0;
    virtual QarIZebParm_var CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                            const QarIZebInst_var& value) = 0;
    virtual QarIZebParm_var CreateLength(const QarUnicodeString& name, double value) = 0;
    virtual QarIZebParm_var CreateAngle(const QarUnicodeString& name, double value) = 0;
    // Null without type.
    virtual QarIZebParm_var CreateEnumeration(const QarUnicodeString& name, const QarIEnumere_var& type, int value) = 0;
    // New, empty, answers QarIList. Made by the relation factory of the same object.
    virtual QarIZebParm_var CreateList(const QarUnicodeString& name) = 0;
    // Of a design table. Also made by the relation factory.
    virtual QarIZebSheet_var CreateSheet(const QarUnicodeString& path, int kind) = 0;
    // Volatile: the value's AsObject gives the object back. Null gives an empty reference.
    virtual QarIZebParm_var CreateObjectReference(const QarBaseUnknown_var& object) = 0;
    // Volatile: stands in for a parameter that another product publishes; `final` may be null.
    virtual QarIZebParm_var CreateTechno(const QarIZebType_var& type, const QarUnicodeString& name,
                                         const QarUnicodeString& path, const QarIZebParm_var& final) = 0;
    // Volatile: for objects that don't answer it themselves.
    virtual QarIZebLinkableAtom_var CreateLinkableAtom(const QarBaseUnknown_var& object) = 0;
    // A stored feature, or null for the volatile factory. The key is the reference as written: "?Name", "..\Name", or
    // what stands between back quotes. The caller removes the feature when it only asked.
    virtual QarIRelativeParameter_var CreateRelativeParameter(const QarUnicodeString& key) = 0;
    // An unknown unit; a unit with one exponent. Dimension 10 makes the plain number.
    virtual QarIZebMKSUnit_var CreateMKSUnit() = 0;
    virtual QarIZebMKSUnit_var CreateMKSUnit(int dimension, int exponent) = 0;
    // Makes the kernel's types ready, as they are from the start.
    virtual void InitDictionary() = 0;
};
