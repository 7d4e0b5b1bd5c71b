/*
 * Holds the shared type constants and turns numbers into texts and back. The constants are only
 * defined here and get their values from elsewhere, so code that runs before that finds them null.
 * Integers go through the string class, while real numbers go through QarZebMeasure, which also
 * reads units; AtoR adds the rule for the empty text and leaves the rest to Convert.
 */
#include "QarZebContext.h"

#include "QarISpecObject.h"
#include "QarParmDictionary.h"
#include "QarZebMeasure.h"

// QarTypeRegistry sets these constants.
constinit QarIZebType_var QarZebContext::AtomType, QarZebContext::EnumType, QarZebContext::ObjectType,
    QarZebContext::SeverityType, QarZebContext::UndefinedType, QarZebContext::UndeterminedType;
// References, not copies: each is a second name for the variable in QarParmDictionary, so a type
// set there is seen here at once, and the other way round.
constinit QarIZebType_var &QarZebContext::DimensionType = QarParmDictionary::DimensionType,
                          &QarZebContext::FeatureType = QarParmDictionary::FeatureType,
                          &QarZebContext::LawType = QarParmDictionary::LawType,
                          &QarZebContext::ListType = QarParmDictionary::ListType;

// With constinit these variables are ready before any dynamic initialisation starts. A static
// object in another source file may therefore set one early, and no later initialiser here wipes
// it out.
constinit QarIZebType_var QarZebContext::DictionnaryType, QarZebContext::ExprType, QarZebContext::FunctionnalExprType,
    QarZebContext::PredicateType, QarZebContext::ClauseType, QarZebContext::ZebActionType,
    QarZebContext::InstructionType, QarZebContext::ComposedInstrType, QarZebContext::IfThenDType,
    QarZebContext::FormalVarType, QarZebContext::ConstantType, QarZebContext::ProcedureType,
    QarZebContext::ValuationType, QarZebContext::ProgramType, QarZebContext::ConstraintType,
    QarZebContext::OptConstraintExpType, QarZebContext::SetOfEquationType, QarZebContext::SignatureType,
    QarZebContext::FunctionType, QarZebContext::MethodType, QarZebContext::OperatorType, QarZebContext::CompoundType,
    QarZebContext::BlockType;

constinit QarIZebType_var QarZebContext::ActionType, QarZebContext::BehaviourType,
    QarZebContext::ConstraintSatisfactionType, QarZebContext::DesignTableType, QarZebContext::DTSheetType,
    QarZebContext::DTLotusSheetType, QarZebContext::DTModelSheetType, QarZebContext::DTTextSheetType,
    QarZebContext::EquivalentDimensionsType, QarZebContext::MacroWithArgsType, QarZebContext::OptConstraintType,
    QarZebContext::OptimizationSetType, QarZebContext::ParameterSetType, QarZebContext::ReactionType,
    QarZebContext::RelationExpCtrType, QarZebContext::RelationExpEquType, QarZebContext::RelationExpFctType,
    QarZebContext::RelationExpPgType, QarZebContext::RelationSetType, QarZebContext::RelationSymType;

constinit QarISpecObject_var QarZebContext::DeletedFeatureStartUp;

int QarZebContext::AtoI(const QarUnicodeString& text)
{
    // Stays the answer when the conversion stores nothing.
    int value = 0;
    text.ConvertToNum("%d", value);
    return value;
}

QarUnicodeString QarZebContext::ItoA(int value) { return QarNumberText(value); }

QarZeb::Boolean QarZebContext::AtoR(const QarUnicodeString& text, double& value)
{
    // The empty text is settled here and never reaches Convert, so whoever must tell it from a
    // written 0 has to check before calling.
    if (text.GetLengthInChar()) return Convert(text, value);
    value = 0;
    return QarZeb::True;
}

QarZeb::Boolean QarZebContext::Convert(const QarUnicodeString& text, double& value)
{
    const auto measure = QarZebMeasure::Read(text);
    // The reader also accepts a number with a unit. A symbol that is left over, as in "10mm",
    // means that the text is more than a number; it is refused and value stays as it was. "12"
    // leaves no symbol and gives 12.
    if (!measure || measure->symbol.GetLengthInChar()) return QarZeb::False;
    value = measure->number;
    return QarZeb::True;
}
