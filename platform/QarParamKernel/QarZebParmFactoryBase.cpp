/*
 * Makes parameters from plain values. The scalar creators wrap their argument in a QarZebInst and
 * hand it to Make, which the derived factory supplies, so that class alone decides what kind of
 * parameter results. Lists and sheets are passed on to the relation factory interface of this same
 * object. References, techno parameters, linkable atoms and units are constructed directly,
 * without Make.
 */
#include "QarZebParmFactoryBase.h"

#include "QarIEnumere.h"
#include "QarIList.h"
#include "QarIZebMagnitude.h"
#include "QarIZebRelationFactory.h"
#include "QarIZebSheet.h"
#include "QarParmDictionary.h"
#include "QarZebLinkableAtom.h"
#include "QarZebMKSUnit.h"
#include "QarZebParmSpec.h"
#include "QarZebParmTechno.h"

QarIZebParm_var QarZebParmFactoryBase::CreateInteger(const QarUnicodeString& name, int value)
{
    return Make(name, QarMake<QarZebInst>(value));
}
QarIZebParm_var QarZebParmFactoryBase::CreateReal(const QarUnicodeString& name, double value)
{
    return Make(name, QarMake<QarZebInst>(value));
}
QarIZebParm_var QarZebParmFactoryBase::CreateString(const QarUnicodeString& name, const QarUnicodeString& value)
{
    return Make(name, QarMake<QarZebInst>(value));
}
QarIZebParm_var QarZebParmFactoryBase::CreateBoolean(const QarUnicodeString& name, QarZeb::Boolean value)
{
    return Make(name, QarMake<QarZebInst>(value));
}

// The number is stored as it comes, in storage units; a caller that has it in the magnitude's own
// unit must convert first. Without a magnitude there would be no type for the value, hence the
// null result.
QarIZebParm_var QarZebParmFactoryBase::CreateDimension(const QarIZebMagnitude_var& magnitude,
                                                       const QarUnicodeString& name, double value)
{
    if (!magnitude) return NULL_var;
    return Make(name, QarMake<QarZebInst>(magnitude, QarZebInst::Kind::Real, value));
}
// Unlike the overload with a number, this one bypasses Make: CreateParm builds the parameter from
// the type, and the value is assigned afterwards. A null value skips that step and leaves the
// parameter as CreateParm made it.
QarIZebParm_var QarZebParmFactoryBase::CreateDimension(const QarIZebMagnitude_var& magnitude,
                                                       const QarUnicodeString& name, const QarIZebInst_var& value)
{
    if (!magnitude) return NULL_var;
    const QarIZebParm_var parameter = CreateParm(magnitude, name);
    if (value) parameter->Valuate(value);
    return parameter;
}
// The number isn't converted on its way. If the dictionary's type is null, the check in
// CreateDimension makes this null too.
QarIZebParm_var QarZebParmFactoryBase::CreateLength(const QarUnicodeString& name, double value)
{
    return CreateDimension(QarParmDictionary::LengthType, name, value);
}
QarIZebParm_var QarZebParmFactoryBase::CreateAngle(const QarUnicodeString& name, double value)
{
    return CreateDimension(QarParmDictionary::AngleType, name, value);
}

// The kind is passed along so that the integer is taken as a value of this enumeration and not as
// a plain number. Whether the enumeration has such a value isn't checked here.
QarIZebParm_var QarZebParmFactoryBase::CreateEnumeration(const QarUnicodeString& name, const QarIEnumere_var& type,
                                                         int value)
{
    if (!type) return NULL_var;
    return Make(name, QarMake<QarZebInst>(type, QarZebInst::Kind::Enumeration, value));
}

QarIZebParm_var QarZebParmFactoryBase::CreateList(const QarUnicodeString& name)
{
    // The assignment asks this object for the engine's interface and leaves the handle null when
    // the object doesn't answer it.
    const QarIZebRelationFactory_var engine = this;
    return engine ? QarIZebParm_var(engine->CreateList(name)) : NULL_var;
}

QarIZebSheet_var QarZebParmFactoryBase::CreateSheet(const QarUnicodeString& path, int kind)
{
    const QarIZebRelationFactory_var engine = this;
    return engine ? engine->CreateSheet(path, kind) : QarIZebSheet_var();
}

// The parameter has an empty name and is a QarZebParmSpec whatever the derived factory makes in
// Make.
QarIZebParm_var QarZebParmFactoryBase::CreateObjectReference(const QarBaseUnknown_var& object)
{
    return QarMake<QarZebParmSpec>(QarMake<QarZebInst>(object), "", QarZeb::False);
}

QarIZebParm_var QarZebParmFactoryBase::CreateTechno(const QarIZebType_var& type, const QarUnicodeString& name,
                                                    const QarUnicodeString& path, const QarIZebParm_var& final)
{
    return QarMake<QarZebParmTechno>(type, name, path, final);
}

QarIZebLinkableAtom_var QarZebParmFactoryBase::CreateLinkableAtom(const QarBaseUnknown_var& object)
{
    return QarMake<QarZebLinkableAtom>(object);
}

// Units

QarIZebMKSUnit_var QarZebParmFactoryBase::CreateMKSUnit() { return QarMake<QarZebMKSUnit>(); }
// Gives an exponent to one dimension; a unit made of several needs further SetDimension calls on
// the result.
QarIZebMKSUnit_var QarZebParmFactoryBase::CreateMKSUnit(int dimension, int exponent)
{
    const QarIZebMKSUnit_var unit = CreateMKSUnit();
    unit->SetDimension(dimension, exponent);
    return unit;
}
