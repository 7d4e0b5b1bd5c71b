#pragma once

#include "QarIZebType.h"

// Constants of types, and texts of numbers. Plain base of the engine's factories, some of which are built by static
// initialisation, so constructing it needs no other static.
class QarZebContext
{
  public:
    QarZebContext() = default;
    QarZebContext(const QarZebContext&) = default;
    QarZebContext& operator=(const QarZebContext&) = default;
    virtual ~QarZebContext() = default;

    // Types of values, set before any other library loads.
    static QarIZebType_var AtomType, EnumType, ObjectType, SeverityType, UndefinedType, UndeterminedType;
    static QarIZebType_var &DimensionType, &FeatureType, &LawType, &ListType; // those of QarParmDictionary

    // Kinds of expressions and of their parts, set as early.
    static QarIZebType_var DictionnaryType, ExprType, FunctionnalExprType, PredicateType, ClauseType, ZebActionType,
        InstructionType, ComposedInstrType, IfThenDType, FormalVarType, ConstantType, ProcedureType, ValuationType,
        ProgramType, ConstraintType, OptConstraintExpType, SetOfEquationType, SignatureType, FunctionType, MethodType,
        OperatorType, CompoundType, BlockType;

    // Types of knowledge objects, which are their start-ups. Null until the engine is loaded and somebody asks for a
    // type, a factory or a container. Of relations, Fct are formulas, Pg rules, Ctr checks, Equ sets of equations, and
    // Sym symmetric ones.
    static QarIZebType_var ActionType, BehaviourType, ConstraintSatisfactionType, DesignTableType, DTSheetType,
        DTLotusSheetType, DTModelSheetType, DTTextSheetType, EquivalentDimensionsType, MacroWithArgsType,
        OptConstraintType, OptimizationSetType, ParameterSetType, ReactionType, RelationExpCtrType, RelationExpEquType,
        RelationExpFctType, RelationExpPgType, RelationSetType, RelationSymType;
    // Makes placeholders of deleted features. Set as early as the types of values.
    static QarISpecObject_var DeletedFeatureStartUp;

    // 0 for a text that is no number.
    static int AtoI(const QarUnicodeString& text);
    static QarUnicodeString ItoA(int value);
    // The whole text must be a number; the empty one counts as 0.
    static QarZeb::Boolean AtoR(const QarUnicodeString& text, double& value);
    // Number tokens of the language: "12", "1.", ".2", "1.5e-3", also "1e" and "1.5e".
    static QarZeb::Boolean Convert(const QarUnicodeString& text, double& value);
};
