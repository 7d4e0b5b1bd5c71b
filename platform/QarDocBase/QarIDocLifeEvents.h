#pragma once

#include "QarKnowledgeInterfaces.h"

// Names of the events that the session sends for each container that was loaded and each document that closes.
class QarIDocLifeEvents : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDocLifeEvents)

    virtual const char* GetContainerOpenNotification() const = 0;
    virtual const char* GetDocumentRemoveNotification() const = 0;
};
