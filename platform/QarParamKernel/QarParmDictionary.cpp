/*
 * Gives those who declare functions one static front to services that live elsewhere. Type
 * look-ups go to QarTypeRegistry, volatile parameters come from the current QarZebUsrFactory, and
 * signatures, arguments and events are made by function pointers that the engine hands over
 * through SetMakers. Until that call the Create functions return null, so it has to come before
 * the first declaration.
 */
#include "QarParmDictionary.h"

#include "QarIZebMagnitude.h"
#include "QarTypeRegistry.h"
#include "QarZebEquationContext.h"
#include "QarZebUsrFactory.h"

// QarTypeRegistry sets these constants.
constinit QarIZebType_var QarParmDictionary::AngleType, QarParmDictionary::BooleanType,
    QarParmDictionary::DimensionType, QarParmDictionary::FeatureType, QarParmDictionary::IntegerType,
    QarParmDictionary::LawType, QarParmDictionary::LengthType, QarParmDictionary::ListType, QarParmDictionary::RealType,
    QarParmDictionary::StringType, QarParmDictionary::VoidType;

// Initialised at compile time, so no later static initialisation can overwrite the makers that
// another library has already set while loading.
static constinit QarZebMakers engineMakers;

QarIZebType_var QarParmDictionary::FindType(const QarUnicodeString& name)
{
    return QarTypeRegistry::Get().FindType(name);
}

// The conversion between handles asks the type for its magnitude interface; a type without one
// gives null, just as an unknown name does.
QarIZebMagnitude_var QarParmDictionary::FindMagnitude(const QarUnicodeString& name) { return FindType(name); }
QarIZebParmFactory_var QarParmDictionary::GetVolatileFactory() { return QarZebUsrFactory::Current(); }

QarIZebSignature_var QarParmDictionary::CreateFunction(const QarUnicodeString& name, const QarIZebType_var& returnType,
                                                       QarZebEvaluationFunction evaluation,
                                                       QarZebMagnitudeFunction check, QarIZebSignature::Mode notation)
{
    if (!engineMakers.function) return NULL_var;
    return engineMakers.function(name, returnType, evaluation, check, notation);
}

QarIZebSignature_var QarParmDictionary::CreateFunction(const QarUnicodeString& name, const QarUnicodeString& returnType,
                                                       QarZebEvaluationFunction evaluation,
                                                       QarZebMagnitudeFunction check, QarIZebSignature::Mode notation)
{
    // An unknown type name reaches the maker as a null type.
    return CreateFunction(name, FindType(returnType), evaluation, check, notation);
}

QarIZebArg_var QarParmDictionary::CreateArg(const QarUnicodeString& name, const QarIZebType_var& type,
                                            QarIZebArg::Mode mode)
{
    return engineMakers.argument ? engineMakers.argument(name, type, mode) : QarIZebArg_var();
}

QarIZebSignature_var QarParmDictionary::CreateEventW(const QarUnicodeString& name)
{
    return engineMakers.event ? engineMakers.event(name) : QarIZebSignature_var();
}

void QarParmDictionary::LoadLibraryW(const QarUnicodeString& name)
{
    QarZebDictionary* dictionary = QarZebEquationContext::GetDictionary();
    if (name == "ALL")
        dictionary->SetInitMethods(-1);
    else
        dictionary->LoadLibraryWhithoutInitMethods(name.CastToCharPtr());
}

// Replaces the three makers together; one that is null in the argument turns its Create function
// off.
void QarParmDictionary::SetMakers(const QarZebMakers& makers) { engineMakers = makers; }
