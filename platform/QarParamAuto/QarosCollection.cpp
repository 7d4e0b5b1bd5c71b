/*
 * Gives the names by which scripts reach the members of a collection. Its properties can be read
 * but not written.
 */
#include "QarosCollection.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosCollection)
    .Get("Application", &QarosCollection::get_Application)
    .Get("Parent", &QarosCollection::get_Parent)
    .Function("GetItem", &QarosCollection::GetItem)
    .Get("Name", &QarosCollection::get_Name)
    .Get("Count", &QarosCollection::get_Count)
    .Get("_NewEnum", &QarosCollection::get__NewEnum);
