/*
 * Ties script names to the methods of the collection of relations. The kind of entry follows the
 * signature: methods that hand back an object through their last parameter are entered as
 * Function, while Remove and GenerateXMLReportForChecks give nothing back and are Sub. SubList
 * hands back another QarosRelations, so a script can go on with the same names there.
 */
#include "QarosRelations.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosRelations)
    .Function("CreateFormula", &QarosRelations::CreateFormula)
    .Function("CreateProgram", &QarosRelations::CreateProgram)
    .Function("CreateCheck", &QarosRelations::CreateCheck)
    .Function("CreateDesignTable", &QarosRelations::CreateDesignTable)
    .Function("CreateHorizontalDesignTable", &QarosRelations::CreateHorizontalDesignTable)
    .Function("CreateLaw", &QarosRelations::CreateLaw)
    .Function("Item", &QarosRelations::Item)
    .Sub("Remove", &QarosRelations::Remove)
    .Function("CreateRuleBase", &QarosRelations::CreateRuleBase)
    .Get("Optimizations", &QarosRelations::get_Optimizations)
    .Function("SubList", &QarosRelations::SubList)
    .Function("CreateSetOfEquations", &QarosRelations::CreateSetOfEquations)
    .Function("CreateConstraintsSatisfaction", &QarosRelations::CreateConstraintsSatisfaction)
    .Sub("CreateSetOfRelations", &QarosRelations::CreateSetOfRelations)
    .Sub("GenerateXMLReportForChecks", &QarosRelations::GenerateXMLReportForChecks)
    .Get("FeatureGenerator", &QarosRelations::get_FeatureGenerator);
