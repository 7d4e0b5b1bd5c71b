#pragma once

#include "QarKnowledgeInterfaces.h"

// Names of the events that a proxy publishes when the document of its target opens or closes.
class QarIProxyParmEvents : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIProxyParmEvents)

    virtual const char* GetLoadNotification() const = 0;
    virtual const char* GetUnloadNotification() const = 0;
};
