#pragma once

#include "QarIZebArg.h"
#include "QarIZebSignature.h"
#include "QarIZebType.h"

// The engine's functions that make its own signatures and arguments. It hands them over when it loads.
struct QarZebMakers {
    QarIZebSignature_var (*function)(const QarUnicodeString& name, const QarIZebType_var& returnType,
                                     QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                     QarIZebSignature::Mode notation) = nullptr;
    QarIZebArg_var (*argument)(const QarUnicodeString& name, const QarIZebType_var& type,
                               QarIZebArg::Mode mode) = nullptr;
    QarIZebSignature_var (*event)(const QarUnicodeString& name) = nullptr;
};

// Types, magnitudes and signatures for whoever declares functions. The constants are set before any other library
// loads; LawType belongs to the engine and is null until somebody asks for a type after it was loaded.
class QarParmDictionary
{
  public:
    static QarIZebType_var AngleType, BooleanType, DimensionType, FeatureType, IntegerType, LawType, LengthType,
        ListType, RealType, StringType, VoidType;

    // By either name of a magnitude. Null when unknown.
    static QarIZebType_var FindType(const QarUnicodeString& name);
    static QarIZebMagnitude_var FindMagnitude(const QarUnicodeString& name);
    // Makes volatile parameters. Never null.
    static QarIZebParmFactory_var GetVolatileFactory();

    // What the user can see below a publisher, in its order; `recursive`: also below its children. Hidden ones are among
    // them. `documents` 1: also what lies in other documents, as below a product.
    static void VisibleParms(const QarIParmPublisher_var& publisher, QarListValQarBaseUnknown_var& parameters,
                             QarZeb::Boolean recursive, int documents);
    static void VisibleRelations(const QarIParmPublisher_var& publisher, QarListValQarBaseUnknown_var& relations,
                                 QarZeb::Boolean recursive);

    // Signature with the out argument "rc"; the caller adds the arguments. Not entered in the method dictionary.
    static QarIZebSignature_var CreateFunction(const QarUnicodeString& name, const QarIZebType_var& returnType,
                                               QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                               QarIZebSignature::Mode notation);
    static QarIZebSignature_var CreateFunction(const QarUnicodeString& name, const QarUnicodeString& returnType,
                                               QarZebEvaluationFunction evaluation, QarZebMagnitudeFunction check,
                                               QarIZebSignature::Mode notation);
    // Names may be empty or equal.
    static QarIZebArg_var CreateArg(const QarUnicodeString& name, const QarIZebType_var& type, QarIZebArg::Mode mode);
    // Its text reads "Instantiation (feature: Feature): VoidType"; reactions store and compare it.
    static QarIZebSignature_var CreateEventW(const QarUnicodeString& name);
    // "ALL" lets the method dictionary load all further libraries before its next look-up.
    static void LoadLibraryW(const QarUnicodeString& name);
    static void SetMakers(const QarZebMakers& makers);
};
