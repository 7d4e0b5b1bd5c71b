/*
 * Gives the names by which scripts reach a parameter's own members. Comment can be written but not
 * read through this table.
 */
#include "QarosParameter.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosParameter)
    .Get("Value", &QarosParameter::get_Value)
    .Put("Value", &QarosParameter::put_Value)
    .Sub("Valuate", &QarosParameter::Valuate)
    .Sub("Rename", &QarosParameter::Rename)
    .Put("Comment", &QarosParameter::put_Comment)
    .Get("Hidden", &QarosParameter::get_Hidden)
    .Put("Hidden", &QarosParameter::put_Hidden);
