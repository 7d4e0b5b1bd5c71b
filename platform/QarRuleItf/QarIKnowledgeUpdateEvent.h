#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by a feature that tells of its updates by an event of its own.
class QarIKnowledgeUpdateEvent : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIKnowledgeUpdateEvent)

    virtual const char* GetUpdateNotification() = 0;
};
