/*
 * Fills the type dictionary with a package of types and their attributes, then adds functions and
 * events. The types stand in one static table, and Add goes through it in order: Declare looks up
 * the super type and creates the type, with the attributes that Describe makes from the row. As
 * types are looked up by name at that moment, a row has to follow those that it refers to. A later
 * run finds the types there and leaves them alone.
 */
#include "QarAttributeInfos.h"
#include "QarGlobalFunctions.h"
#include "QarIAddTypeLibrary.h"
#include "QarITypeDictionary.h"
#include "QarMsgCatalog.h"
#include "QarParmDictionary.h"
#include "QarZebDictionary.h"
#include "QarZebPackageFunctions.h"

#include <string>
#include <vector>

// Declares the types under which texts and scripts see knowledge objects, and the functions and events of objects.
class QarZebAddTypeLibrary : public virtual QarIAddTypeLibrary
{
    QAR_CLASS(QarZebAddTypeLibrary, QarBaseUnknown, QarIAddTypeLibrary)
  public:
    void Add() override;
};

// The variable exists for the sake of its initializer: it makes the call run when static objects
// are set up, before anyone can ask for the library. The comma drops the result of the call and
// leaves true.
static const bool offered = (QarZebDictionary::AddLibrary("QarZebAddTypeLibrary"), true);

namespace
{
// QarEZebGenericInstance looks types up in the package of this name, which is written out there
// once more, so the two must change together.
const char* const package = "Pellam";

// ReadWrite is the default of a row, so the table names the access just where an attribute can't
// be set.
enum Access { ReadWrite, ReadOnly };

struct AttributeRow {
    // Part of the language: texts name the attribute so, which means that a new spelling would
    // break those already stored.
    const char* name;
    // Name of a type that exists already or is declared by an earlier row, as Declare looks it up
    // at once.
    const char* type;
    const char* label; // key behind that of the type's; null: the name itself is the label
    // Reaches the dictionary as a yes or no, which is true for ReadWrite.
    Access access = ReadWrite;
};

struct AttributeRows {
    // Stays empty where no class is named, as for the attributes of Loop.
    const char* accessor = ""; // class that reads and writes them
    std::vector<AttributeRow> rows = {};
};

struct TypeRow {
    const char* name;
    // Looked up like the type of an attribute, so it must be known before this row has its turn.
    const char* super;
    // Key of the label in the message catalogue. Unlike that of an attribute it must not be null,
    // since the name is no substitute here.
    const char* label;
    // Chooses how the type is created: with the name of the class that makes its objects, or with
    // none.
    bool isMadeByName;
    // One group for each class that gives access. OrvelLaw has two, because its Body goes through
    // the class that also serves OrvelRelation.
    std::vector<AttributeRows> attributes = {};
};

const std::vector<TypeRow>& Types()
{
    // Names for the two values, so that the rows below don't show a bare true or false.
    constexpr bool made = true, notMade = false;
    // The order is part of the data. OrvelFeature stands before OrvelConnection, which derives
    // from it, and DTSheetType before DesignTableType, whose Sheet attribute has that type. A new
    // row goes below everything that it names, as super type or as type of an attribute.
    static const std::vector<TypeRow> types = {
        {"InternalParameter", "Atom", "InternalParameter", notMade},
        {"OrvelFeature",
         "Feature",
         "ZebFeature",
         notMade,
         {{"QarZebFeatureAttributeAccess",
           {{"Hidden", "Boolean", "ZebFeature.Hidden"}, {"Constant", "Boolean", "ZebFeature.Constant"}}}}},
        {"OrvelConnection",
         "OrvelFeature",
         "ZebConnexion",
         notMade,
         {{"QarZebConnexionAttributeAccess", {{"Parameters", "List", "ZebConnexion.Parameters"}}}}},
        {"OrvelRootRelation",
         "OrvelConnection",
         "ZebRelation",
         made,
         {{"QarZebRelationAttributeAccess", {{"Activity", "Boolean", "ZebRelation.Activity"}}}}},
        {"OrvelRelation",
         "OrvelRootRelation",
         "ZebRelationExp",
         made,
         {{"QarZebRelationExpAttributeAccess", {{"Body", "String", "ZebRelationExp.Body"}}}}},
        {"OrvelEquivalentDimensions",
         "OrvelRootRelation",
         "ZebEquivalentDimensions",
         made,
         {{"QarZebEquivalentDimensionsAttributeAccess", {{"Value", "Real", "ZebEquivalentDimensions.Value"}}}}},
        {"Loop",
         "OrvelRootRelation",
         "ZebLoop",
         notMade,
         {{"",
           {{"FirstItemForAction", "Integer", nullptr},
            {"LastItemForAction", "Integer", nullptr},
            {"Actions", "String", nullptr},
            {"ActionsContext", "Feature", nullptr},
            {"Iterator", "List", nullptr},
            {"Arguments", "List", nullptr},
            {"Values", "List", nullptr},
            {"InIteratorContext", "Boolean", nullptr}}}}},
        {"ZNANamedURL",
         "Feature",
         "ZebNamedURL",
         made,
         {{"QarZebNamedURLAttributeAccess",
           {{"URLName", "String", "ZebNamedURL.Name"}, {"URLLocation", "String", "ZebNamedURL.URL"}}}}},
        {"RelationArgument",
         "Feature",
         "ZebArg",
         made,
         {{"QarZebArgAttributeAccess",
           {{"Kind", "Integer", "ZebArg.Kind"},
            {"Parameter", "Atom", "ZebArg.Parameter"},
            {"TechnologicalPath", "String", "ZebArg.TechPath"}}}}},
        {"OrvelLaw",
         "OrvelConnection",
         "ZebLaw",
         made,
         {{"QarZebLawAttributeAccess", {{"FormalParameters", "List", "ZebLaw.FormalParameters"}}},
          {"QarZebRelationExpAttributeAccess", {{"Body", "String", "ZebRelationExp.Body"}}}}},
        {"OrvelAction",
         "OrvelConnection",
         "ZebJuxAction",
         made,
         {{"QarZebJuxActionAttributeAccess",
           {{"Body", "String", "ZebRelationExp.Body"}, {"Signature", "String", "ZebJuxAction.Signature"}}}}},
        {"OrvelReaction",
         "OrvelRootRelation",
         "ZebJuxReaction",
         made,
         {{"QarZebJuxReactionAttributeAccess",
           {{"EventsToReact", "List", "ZebJuxReaction.EventsToReact"},
            {"ReactionType", "Integer", "ZebJuxReaction.ReactionType"},
            {"TypeSource", "List", "ZebJuxReaction.TypeSource"},
            {"ReactionAction", "OrvelFeature", "ZebJuxReaction.ReactionAction"},
            {"SourceList", "List", "ZebJuxReaction.SourceList"}}}}},
        {"OrvelCheck",
         "OrvelRelation",
         "ZebCheck",
         made,
         {{"QarZebCheckAttributeAccess",
           {{"Result", "Boolean", "ZebCheck.Result", ReadOnly},
            {"Warning", "String", "ZebCheck.Warning"},
            {"Severity", "Integer", "ZebCheck.Severity"}}}}},
        {"OrvelFormula", "OrvelRelation", "ZebFormula", made},
        {"OrvelRule", "OrvelRelation", "ZebRule", made},
        {"OrvelSetOfEquations",
         "OrvelRelation",
         "ZebSetOfEquations",
         made,
         {{"QarZebSetOfEquationsAttributeAccess", // of another library
           {{"Precision", "Real", "ZebSetOfEquations.Precision"},
            {"IsGaussEliminationUsed", "Integer", "ZebSetOfEquations.IsGaussEliminationUsed"},
            {"IsStopDialogDisplayed", "Integer", "ZebSetOfEquations.IsStopDialogDisplayed"},
            {"MaxCalculationTime", "Integer", "ZebSetOfEquations.MaxCalculationTime"},
            {"BlackBoxEpsilon", "Real", "ZebSetOfEquations.BlackBoxEpsilon"},
            {"BlackBoxMaxCallsNb", "Integer", "ZebSetOfEquations.BlackBoxMaxCallsNb"},
            {"BlackBoxHeuristicN", "String", "ZebSetOfEquations.BlackBoxHeuristicN"},
            {"BlackBoxHeurictic1", "String", "ZebSetOfEquations.BlackBoxHeuristic1"}, // stored texts name it so
            {"BlackBoxUnimodal", "Real", "ZebSetOfEquations.BlackBoxUnimodal"},
            {"BlackBoxAttempts", "Integer", "ZebSetOfEquations.BlackBoxAttempts"},
            {"BlackBoxCacheSize", "Integer", "ZebSetOfEquations.BlackBoxCacheSize"}}}}},
        {"VBScript",
         "OrvelFeature",
         "ZebVBScript",
         made,
         {{"QarZebVBScriptAttributeAccess",
           {{"ScriptText", "String", "ZebVBScript.Script"},
            {"EntryPoint", "String", "ZebVBScript.EntryPoint"},
            {"Arguments", "String", "ZebVBScript.Arguments"}}}}},
        {"OrvelRelationSet", "OrvelFeature", "ZebRelationSet", made},
        {"OrvelParameterSet",
         "OrvelFeature",
         "ZebParameterSet",
         made,
         {{"QarZebParameterSetAttributeAccess",
           {{"Parameters", "List", "ZebParameterSet.Parameters", ReadOnly},
            {"ParameterSets", "List", "ZebParameterSet.ParameterSets"}}}}},
        {"OrvelMacrosSet", "OrvelFeature", "ZebMacrosSet", notMade},
        {"DTSheetType",
         "OrvelFeature",
         "ZebDTSheet",
         made,
         {{"QarZebDTSheetAttributeAccess",
           {{"FilePath", "String", "ZebDTSheet.FilePath"},
            {"RowsNb", "Integer", "ZebDTSheet.RowsNb"},
            {"ColumnsNb", "Integer", "ZebDTSheet.ColumnsNb"},
            {"SheetCopy", "String", "ZebDTSheet.SheetCopy"},
            {"VerticalColumns", "Integer", "ZebDTSheet.VerticalColumns"},
            {"SheetIndex", "Integer", "ZebDTSheet.SheetIndex"},
            {"CopyMode", "Integer", "ZebDTSheet.CopyMode"}}}}},
        {"DTLotusSheetType", "DTSheetType", "ZebDTLotusSheet", made},
        {"DTTextSheetType", "DTSheetType", "ZebDTTextSheet", made},
        {"DTModelSheetType", "DTSheetType", "ZebDTModelSheet", made},
        {"DesignTableType",
         "OrvelRootRelation",
         "ZebDesignTable",
         made,
         {{"QarZebDesignTableAttributeAccess",
           {{"Associations", "List", "ZebDesignTable.Associations"},
            {"Sheet", "DTSheetType", "ZebDesignTable.Sheet"},
            {"HiddenColumns", "List", "ZebDesignTable.HiddenColumns"},
            {"ConfigurationRow", "Integer", "ZebDesignTable.ConfigRow"}}}}},
        {"DocumentTemplate", "OrvelFeature", "ZebDocTemplate", notMade},
        {"KnowledgePattern", "OrvelAction", "QarJuxPatternType", made},
    };
    return types;
}

// Types and attributes share this catalogue, so a new row needs an entry there, unless it is an
// attribute with a null label.
QarUnicodeString Label(const char* key) { return QarGetNlsString("QarPellamSearchNLS", key); }

// Makes one flat list out of the groups, in which each attribute carries the class of its own
// group. For OrvelLaw that is FormalParameters with QarZebLawAttributeAccess, then Body with
// QarZebRelationExpAttributeAccess. A type without groups, such as OrvelFormula, gets an empty
// list.
QarListValQarAttributeInfos Describe(const std::vector<AttributeRows>& attributes)
{
    QarListValQarAttributeInfos all;
    for (const auto& [accessor, rows] : attributes)
        for (const AttributeRow& row : rows) {
            // An attribute without a key shows its bare name, as FirstItemForAction of Loop does,
            // in every language.
            const QarUnicodeString label = row.label ? Label(row.label) : row.name;
            all.Append(QarAttributeInfos(QarParmDictionary::FindType(row.type), row.name, label,
                                         row.access == ReadWrite, 1, 1, accessor));
        }
    return all;
}

// A type that an earlier run has declared stays as it is.
void Declare(const TypeRow& row)
{
    const QarITypeDictionary_var dictionary = QarGlobalFunctions::GetTypeDictionary();
    // Also receives the new type from the calls below, so it is null when they start.
    QarIType_var type = QarParmDictionary::FindType(row.name);
    // Leaves before the type is put into the package, which the earlier run has done. A row that
    // was changed since then has no effect on a type that the dictionary already has.
    if (type) return;
    // Made after the early return, so that a known type costs no labels and lookups.
    const QarListValQarAttributeInfos attributes = Describe(row.attributes);
    // Both calls take the same name, label, super type and attributes and differ in the last
    // argument, the class that makes objects by name.
    if (row.isMadeByName)
        dictionary->CreateDelegatedType(row.name, Label(row.label), QarParmDictionary::FindType(row.super), type,
                                        attributes, "QarZebDelegateInstanciation");
    else
        dictionary->CreateType(row.name, Label(row.label), QarParmDictionary::FindType(row.super), type, attributes,
                               nullptr);
    // Needed for lookups by package, such as that of QarEZebGenericInstance, which would otherwise
    // fall back to the general feature type.
    dictionary->AddTypeToPackage(type, package, 1);
}
} // namespace

void QarZebAddTypeLibrary::Add()
{
    // Comes before the types, as Declare puts each new one into this package.
    QarGlobalFunctions::GetTypeDictionary()->CreatePackage(package, {}); // or the one of an earlier run
    // One after the other in the order of the table, on which the lookups in Declare rely.
    for (const TypeRow& row : Types()) Declare(row);
    // The functions and events follow the types, so that they may refer to any type of the table.
    QarZebAddFeatureFunctions();
    QarZebAddLawFunctions();
    QarZebAddSheetFunctions();
    QarZebAddScriptFunctions();
    QarZebAddEvents();
}
