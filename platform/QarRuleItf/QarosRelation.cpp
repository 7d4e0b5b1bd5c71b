/*
 * Ties script names to the methods of relations and checks. Value has only Get, so a script
 * changes the body through Modify.
 */
#include "QarosRelation.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosRelation)
    .Get("Value", &QarosRelation::get_Value)
    .Get("Comment", &QarosRelation::get_Comment)
    .Put("Comment", &QarosRelation::put_Comment)
    .Sub("Rename", &QarosRelation::Rename)
    .Sub("Modify", &QarosRelation::Modify)
    .Get("NbInParameters", &QarosRelation::get_NbInParameters)
    .Get("NbOutParameters", &QarosRelation::get_NbOutParameters)
    .Function("GetInParameter", &QarosRelation::GetInParameter)
    .Function("GetOutParameter", &QarosRelation::GetOutParameter)
    .Get("Context", &QarosRelation::get_Context);


// Holds just what a check adds to a relation. Severity can be set; Diagnosis can only be read.
QAR_AUTOMATION(QarosCheck)
    .Get("Severity", &QarosCheck::get_Severity)
    .Put("Severity", &QarosCheck::put_Severity)
    .Get("Diagnosis", &QarosCheck::get_Diagnosis);
