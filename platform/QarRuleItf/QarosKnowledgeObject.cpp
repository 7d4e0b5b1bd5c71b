/*
 * Ties script names to the methods of knowledge objects and of those that can be switched.
 * Activated has no Put: scripts change it through Activate and Deactivate.
 */
#include "QarosKnowledgeActivableObject.h"

#include "QarAutomationTable.h"

QAR_AUTOMATION(QarosKnowledgeObject)
    .Get("Hidden", &QarosKnowledgeObject::get_Hidden)
    .Put("Hidden", &QarosKnowledgeObject::put_Hidden)
    .Get("IsConst", &QarosKnowledgeObject::get_IsConst)
    .Put("IsConst", &QarosKnowledgeObject::put_IsConst);

QAR_AUTOMATION(QarosKnowledgeActivableObject)
    .Get("Activated", &QarosKnowledgeActivableObject::get_Activated)
    .Sub("Activate", &QarosKnowledgeActivableObject::Activate)
    .Sub("Deactivate", &QarosKnowledgeActivableObject::Deactivate);
