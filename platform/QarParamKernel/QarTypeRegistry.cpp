/*
 * Builds the types, the magnitudes and their units once, and answers look-ups by name, by
 * exponents or by unit symbol. The constructor walks typeTree first and QarZebMagnitudeTable
 * second, and enters what it makes in maps. Types with a constant in QarParmDictionary or
 * QarZebContext are stored there too, so that code can compare handles instead of names. A static
 * in this unit starts the construction at load. The types of knowledge objects come later, through
 * AddKnowledgeTypes, once their start-ups can be found.
 */
#include "QarTypeRegistry.h"

#include "QarParmDictionary.h"
#include "QarStartUps.h"
#include "QarZebAttributesTypeImpl.h"
#include "QarZebContext.h"
#include "QarZebEnumere.h"
#include "QarZebMagnitude.h"
#include "QarZebMagnitudeTable.h"
#include "QarZebStartUpType.h"
#include "QarZebUnit.h"

namespace
{
using Kernel = QarParmDictionary;
using Context = QarZebContext;

// Decides in MakeType which class represents the type and what it is given beyond its name and
// super type.
enum class Content { None, Number, Attributes, Texts };

// A row has to follow the row of its super type, because AddTree looks that up by name among the
// types already entered: Integer needs Real, and Real needs Atom.
struct TypeRow {
    const char* name;
    const char* super; // null at the top
    // A reference, so the constant table can name the place for a type that is made only when the
    // registry is built.
    QarIZebType_var& constant;
    Content content = Content::None;
    const char* startUp = nullptr;                 // late type whose start-up is the type
    std::initializer_list<const char*> texts = {}; // of an enumeration
};

// Everything but the magnitudes, which are kinds of "Magnitude". Results of functions are kinds of Object, hence
// VoidType and UndefinedType.
constexpr TypeRow typeTree[] = {
    {"Object", nullptr, Context::ObjectType},
    {"VoidType", "Object", Kernel::VoidType},
    {"UndefinedType", "Object", Context::UndefinedType},
    {"Atom", "Object", Context::AtomType},
    {"Boolean", "Atom", Kernel::BooleanType},
    {"String", "Atom", Kernel::StringType},
    {"Enum", "Atom", Context::EnumType, Content::Texts},
    {"Severity", "Enum", Context::SeverityType, Content::Texts, nullptr, {"Silent", "Information", "Warning"}},
    {"Real", "Atom", Kernel::RealType, Content::Number},
    {"Integer", "Real", Kernel::IntegerType, Content::Number},
    {"Magnitude", "Real", Kernel::DimensionType},
    {"List", "Object", Kernel::ListType, Content::Attributes, "ListType"},
    {"Feature", "Object", Kernel::FeatureType, Content::Attributes},

    {"UndeterminedType", nullptr, Context::UndeterminedType},
    {"DictionnaryType", nullptr, Context::DictionnaryType},
    {"ExprType", nullptr, Context::ExprType},
    {"FunctionnalExprType", "ExprType", Context::FunctionnalExprType},
    {"PredicateType", "ExprType", Context::PredicateType},
    {"ClauseType", "ExprType", Context::ClauseType},
    {"ZebActionType", "ExprType", Context::ZebActionType},
    {"InstructionType", "ExprType", Context::InstructionType},
    {"ComposedInstrType", "InstructionType", Context::ComposedInstrType},
    {"IfThenDType", "InstructionType", Context::IfThenDType},
    {"FormalVarType", nullptr, Context::FormalVarType},
    {"ConstantType", "FormalVarType", Context::ConstantType},
    {"ProcedureType", nullptr, Context::ProcedureType},
    {"Formula", "ProcedureType", Context::ValuationType, Content::None, "Expression"},
    {"Program", "ProcedureType", Context::ProgramType, Content::None, "Program"},
    {"Check", "ProcedureType", Context::ConstraintType, Content::None, "Check"},
    {"OptConstraintExpType", "ProcedureType", Context::OptConstraintExpType, Content::None,
     "OptimizationConstraintExp"},
    {"SetOfEquationType", "ProcedureType", Context::SetOfEquationType},
    {"SignatureType", nullptr, Context::SignatureType},
    {"FunctionType", "SignatureType", Context::FunctionType},
    {"MethodType", "SignatureType", Context::MethodType},
    {"OperatorType", "SignatureType", Context::OperatorType},
    {"CompoundType", "SignatureType", Context::CompoundType},
    {"BlockType", "SignatureType", Context::BlockType},
};

// The types of knowledge objects are start-ups, which the engine lets answer as types.
constexpr struct {
    // Null until AddKnowledgeTypes finds the start-up.
    QarIZebType_var& constant;
    const char* lateType;
} knowledgeTypes[] = {
    {Context::ActionType, "juxAction"},
    {Context::BehaviourType, "Behaviour"},
    {Context::ConstraintSatisfactionType, "ConstraintSatisfaction"},
    {Context::DesignTableType, "DesignTable"},
    {Context::DTSheetType, "DTSheet"},
    {Context::DTLotusSheetType, "DTLotusSheet"},
    {Context::DTModelSheetType, "DTModelSheet"},
    {Context::DTTextSheetType, "DTTextSheet"},
    {Context::EquivalentDimensionsType, "EquivalentDimensions"},
    {Kernel::LawType, "ZebLaw"},
    {Context::MacroWithArgsType, "juxVBScript"},
    {Context::OptConstraintType, "OptimizationConstraint"},
    {Context::OptimizationSetType, "OptOptimizationSet"},
    {Context::ParameterSetType, "ParameterSet"},
    {Context::ReactionType, "juxReaction"},
    {Context::RelationExpCtrType, "RelationExpCtr"},
    {Context::RelationExpEquType, "RelationExpEqu"},
    {Context::RelationExpFctType, "RelationExpFct"},
    {Context::RelationExpPgType, "RelationExpPg"},
    {Context::RelationSetType, "RelationSet"},
    {Context::RelationSymType, "RelationSymetric"},
};

// Makes the type without entering it anywhere; AddTree does that, since a start-up may still have
// to be joined to it.
QarVar<QarZebVolatileType> MakeType(const TypeRow& row, const QarIZebType_var& super)
{
    switch (row.content) {
    case Content::Number:
        // Real and Integer measure in the plain unit. The Magnitude row has no content of its own,
        // so it is made without a unit.
        return QarMake<QarZebVolatileType>(row.name, row.name, super, QarZebMKSUnit::Plain());
    case Content::Attributes:
        return QarMake<QarZebAttributesTypeImpl>(row.name, row.name, QarZeb::False, super);
    case Content::Texts:
        // Enum itself has no texts and serves as super type; Severity below it has three.
        return QarMake<QarZebEnumere>(row.name, super, row.texts);
    case Content::None:
        break;
    }
    return QarMake<QarZebVolatileType>(row.name, row.name, super);
}

// The constants are ready before the statics of any other library run.
[[maybe_unused]] const QarTypeRegistry& madeAtLoad = QarTypeRegistry::Get();
} // namespace

// The registry is made on the first call and never destroyed, so its maps still exist for
// destructors that run at the end of the process.
QarTypeRegistry& QarTypeRegistry::Make()
{
    static auto* registry = new QarTypeRegistry;
    return *registry;
}

QarTypeRegistry::QarTypeRegistry()
{
    // The tree must come first: AddMagnitudes uses DimensionType as super type, and the row
    // "Magnitude" sets it.
    AddTree();
    AddMagnitudes();
}

void QarTypeRegistry::AddTree()
{
    for (const TypeRow& row : typeTree) {
        const auto type = MakeType(row, row.super ? FindType(row.super) : QarIZebType_var());
        // With a start-up, the constant receives what Join returns and not the bare type. Formula,
        // for example, is joined to "Expression" and stored in ValuationType.
        row.constant = row.startUp ? QarZebStartUpType::Join(row.startUp, *type) : QarIZebType_var(type);
        // Enters the constant and not the local type, so a look-up by name gives the same handle
        // as the constant.
        AddType(row.constant);
    }
    // A second name for Atom: both names lead to the same type.
    types_.emplace("Literal", Context::AtomType);
    // Kept as a start-up only; it isn't entered among the types.
    Context::DeletedFeatureStartUp = QarStartUps::Find("DeletedFeature");
}

void QarTypeRegistry::AddMagnitudes()
{
    for (const QarZebMagnitudeRow& row : QarZebMagnitudeTable) {
        const QarIZebMagnitude_var magnitude = QarMake<QarZebMagnitude>(row, Kernel::DimensionType);
        magnitudes_.Append(magnitude);
        // Where rows share their exponents, emplace keeps the first, so the order of the table
        // decides which magnitude FindMagnitude returns for them.
        measuring_.emplace(row.exponents, magnitude);
        AddType(magnitude);
        // Leads to the same object as the first name, but doesn't displace a type that already has
        // this name.
        if (row.secondName) types_.emplace(row.secondName, magnitude);
        // A symbol that occurs in several magnitudes stays with the unit entered first, so here
        // too the order of the table counts.
        for (const QarIZebUnit_var unit : *magnitude->Units()) units_.emplace(unit->Symbol(), unit);
    }
    units_.erase(""); // of plain numbers; a missing symbol finds nothing
    // These two have no row in the tree, so their constants can be set only after the loop has
    // entered the magnitudes.
    Kernel::LengthType = FindType("Length");
    Kernel::AngleType = FindType("Angle");
}

// May run repeatedly: constants that are set stay as they are, and those whose start-up wasn't
// found are tried again.
void QarTypeRegistry::AddKnowledgeTypes()
{
    bindings_ = QarMetaClass::CountOfBindings(); // first: the engine may ask for other types meanwhile
    for (const auto& [constant, lateType] : knowledgeTypes) {
        if (constant) continue;
        constant = QarStartUps::Find(lateType);
        // A start-up that is missing, or doesn't answer as a type, leaves the constant null.
        // AddType asks the type for its name, so null must not reach it.
        if (constant) AddType(constant);
    }
}

// A name that is already known is answered at once. A miss runs the libraries, if that function is
// set, because they may add the type.
QarIZebType_var QarTypeRegistry::FindType(const QarUnicodeString& name) const
{
    auto found = types_.find(name);
    if (found == types_.end() && runLibraries_) {
        runLibraries_();
        // The first result still stands for the miss, so a second search is needed to see what the
        // libraries have added.
        found = types_.find(name);
    }
    return found == types_.end() ? QarIZebType_var() : found->second;
}

// The first type under a name stays. A later one with the same name is ignored without a message,
// and look-ups go on returning the earlier one.
void QarTypeRegistry::AddType(const QarIZebType_var& type) { types_.try_emplace(type->Name(), type); }

// Null when no magnitude has these exponents, which can happen for the result of a multiplication
// or division.
QarIZebMagnitude_var QarTypeRegistry::FindMagnitude(const QarZebMKSUnit::Exponents& exponents) const
{
    const auto found = measuring_.find(exponents);
    return found == measuring_.end() ? QarIZebMagnitude_var() : found->second;
}

// Gives one unit for a symbol, whatever magnitude it belongs to; null for an unknown symbol and
// for an empty one.
QarIZebUnit_var QarTypeRegistry::FindUnit(const QarUnicodeString& symbol) const
{
    const auto found = units_.find(symbol);
    return found == units_.end() ? QarIZebUnit_var() : found->second;
}
