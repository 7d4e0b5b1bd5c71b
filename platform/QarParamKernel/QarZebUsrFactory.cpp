#include "QarZebUsrFactory.h"

#include "QarIEnumere.h"
#include "QarIList.h"
#include "QarIZebMagnitude.h"
#include "QarIZebRelationFactory.h"
#include "QarParmDictionary.h"
#include "QarZebMKSUnit.h"
#include "QarZebParmSpec.h"

QarZebUsrFactory* QarZebUsrFactory::Current()
{
    static auto* factory = new QarZebUsrFactory; // never destroyed: statics of other libraries may still ask
    return factory;
}

// Values

QarIZebInst_var QarZebUsrFactory::Bind(QarZeb::Boolean value) { return QarMake<QarZebInst>(value); }
QarIZebInst_var QarZebUsrFactory::Bind(int value) { return QarMake<QarZebInst>(value); }
QarIZebInst_var QarZebUsrFactory::Bind(double value) { return QarMake<QarZebInst>(value); }
QarIZebInst_var QarZebUsrFactory::Bind(const QarUnicodeString& value) { return QarMake<QarZebInst>(value); }
QarIZebInst_var QarZebUsrFactory::Bind(const QarIZebType_var& type)
{
    return QarMake<QarZebInst>(QarZebInst::DefaultOf(type));
}
QarIZebInst_var QarZebUsrFactory::Bind(const QarIZebType_var& type, double value)
{
    return QarMake<QarZebInst>(type, QarZebInst::KindOf(type), value);
}
QarIZebInst_var QarZebUsrFactory::Bind(const QarIZebMagnitude_var& magnitude, double value)
{
    return QarMake<QarZebInst>(magnitude, QarZebInst::Kind::Real, value);
}
QarIZebInst_var QarZebUsrFactory::CopyValue(const QarIZebInst_var& value)
{
    return value ? QarIZebInst_var(QarMake<QarZebInst>(QarZebInst::Copy(*value))) : NULL_var;
}

// Parameters

QarIZebParm_var QarZebUsrFactory::CreateVolatileParm(const QarUnicodeString& name, const QarIZebInst_var& value,
                                                     QarZeb::Boolean flag)
{
    return QarMake<QarZebParm>(value, name, flag);
}

QarIZebParm_var QarZebUsrFactory::CreateParm(const QarIZebType_var& type, const QarUnicodeString& name)
{
    if (!type) return NULL_var;
    if (type->IsaKindOf(QarParmDictionary::ListType)) return CreateList(name);
    if (type->IsaKindOf(QarParmDictionary::FeatureType))
        return QarMake<QarZebParmSpec>(type, name, QarZeb::False, QarZeb::False);
    // With a value at first, since a Real without one would start without unit, too.
    const QarIZebParm_var parameter = CreateVolatileParm(name, Bind(type), QarZeb::False);
    parameter->Unset();
    return parameter;
}

QarIZebParm_var QarZebUsrFactory::CreateInteger(const QarUnicodeString& name, int value)
{
    return CreateVolatileParm(name, Bind(value), QarZeb::False);
}
QarIZebParm_var QarZebUsrFactory::CreateReal(const QarUnicodeString& name, double value)
{
    return CreateVolatileParm(name, Bind(value), QarZeb::False);
}
QarIZebParm_var QarZebUsrFactory::CreateString(const QarUnicodeString& name, const QarUnicodeString& value)
{
    return CreateVolatileParm(name, Bind(value), QarZeb::False);
}
QarIZebParm_var QarZebUsrFactory::CreateBoolean(const QarUnicodeString& name, QarZeb::Boolean value)
{
    return CreateVolatileParm(name, Bind(value), QarZeb::False);
}

QarIZebParm_var QarZebUsrFactory::CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                                  double value)
{
    return magnitude ? CreateVolatileParm(name, Bind(magnitude, value), QarZeb::False) : NULL_var;
}
QarIZebParm_var QarZebUsrFactory::CreateDimension(const QarIZebMagnitude_var& magnitude, const QarUnicodeString& name,
                                                  const QarIZebInst_var& value)
{
    if (!magnitude) return NULL_var;
    return QarMake<QarZebParm>(magnitude, name, QarZeb::False, value, QarZeb::False);
}
QarIZebParm_var QarZebUsrFactory::CreateLength(const QarUnicodeString& name, double value)
{
    return CreateDimension(QarParmDictionary::LengthType, name, value);
}
QarIZebParm_var QarZebUsrFactory::CreateAngle(const QarUnicodeString& name, double value)
{
    return CreateDimension(QarParmDictionary::AngleType, name, value);
}

QarIZebParm_var QarZebUsrFactory::CreateEnumeration(const QarUnicodeString& name, const QarIEnumere_var& type,
                                                    int value)
{
    return CreateVolatileParm(name, Bind(QarIZebType_var(type), value), QarZeb::False);
}

QarIZebParm_var QarZebUsrFactory::CreateList(const QarUnicodeString& name)
{
    const QarIZebRelationFactory_var engine = this;
    return engine ? QarIZebParm_var(engine->CreateList(name)) : NULL_var;
}

QarIZebParm_var QarZebUsrFactory::CreateObjectReference(const QarBaseUnknown_var& object)
{
    return QarMake<QarZebParmSpec>(QarMake<QarZebInst>(object), "", QarZeb::False);
}

// Units

QarIZebMKSUnit_var QarZebUsrFactory::CreateMKSUnit() { return QarMake<QarZebMKSUnit>(); }
QarIZebMKSUnit_var QarZebUsrFactory::CreateMKSUnit(int dimension, int exponent)
{
    const QarIZebMKSUnit_var unit = CreateMKSUnit();
    unit->SetDimension(dimension, exponent);
    return unit;
}
