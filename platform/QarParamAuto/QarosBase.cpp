/*
 * Gives the names by which scripts reach the members; Name alone can also be written.
 */
#include "QarosBase.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosBase)
    .Get("Application", &QarosBase::get_Application)
    .Get("Parent", &QarosBase::get_Parent)
    .Get("Name", &QarosBase::get_Name)
    .Put("Name", &QarosBase::put_Name)
    .Function("GetItem", &QarosBase::GetItem);
