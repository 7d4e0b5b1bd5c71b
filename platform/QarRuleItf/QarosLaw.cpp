/*
 * Ties script names to the methods of a law; creating a parameter has two names.
 */
#include "QarosLaw.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosLaw)
    .Sub("CreateFormalParameter", &QarosLaw::CreateFormalParameter)
    .Sub("AddFormalParameter", &QarosLaw::CreateFormalParameter) // in recorded scripts
    .Sub("DeleteFormalParameter", &QarosLaw::DeleteFormalParameter);
