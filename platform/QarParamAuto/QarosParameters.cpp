/*
 * Enters the lookup and creation methods of the parameter collection into its automation table,
 * each under the name of its C++ method.
 */
#include "QarosParameters.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosParameters)
    .Function("Item", &QarosParameters::Item)
    .Function("CreateInteger", &QarosParameters::CreateInteger)
    .Function("CreateString", &QarosParameters::CreateString)
    .Function("CreateBoolean", &QarosParameters::CreateBoolean)
    .Function("CreateReal", &QarosParameters::CreateReal)
    .Function("CreateDimension", &QarosParameters::CreateDimension)
    .Function("CreateList", &QarosParameters::CreateList);
