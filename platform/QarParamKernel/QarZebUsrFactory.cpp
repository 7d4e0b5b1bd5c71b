/*
 * Makes values and volatile parameters, all through one factory object for the process. The Bind
 * overloads wrap a plain value or a typed one, and CreateParm builds on them to make an empty
 * parameter of a given type. Lists and features take their own paths there, as they need other
 * classes of parameter.
 */
#include "QarZebUsrFactory.h"

#include "QarIZebMagnitude.h"
#include "QarParmDictionary.h"
#include "QarTypeRegistry.h"
#include "QarZebParmSpec.h"

QarZebUsrFactory* QarZebUsrFactory::Current()
{
    // Runs on every call, not just the first, so it must stay outside the initialisation of the
    // static.
    QarTypeRegistry::Get();                      // types may have come with a library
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
    // A magnitude is stored as a Real whatever the number, so KindOf isn't asked as it is for a
    // general type.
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
    // Without a type there is nothing to make, and the caller gets null.
    if (!type) return NULL_var;
    if (type->IsaKindOf(QarParmDictionary::ListType)) return CreateList(name);
    if (type->IsaKindOf(QarParmDictionary::FeatureType))
        return QarMake<QarZebParmSpec>(type, name, QarZeb::False, QarZeb::False);
    // With a value at first, since a Real without one would start without unit, too.
    const QarIZebParm_var parameter = CreateVolatileParm(name, Bind(type), QarZeb::False);
    // Takes the default value away again; the parameter keeps the type and unit that it got from
    // it.
    parameter->Unset();
    return parameter;
}
