#pragma once

#include "QarKnowledgeInterfaces.h"

// For a parameter set: the instance of its father.
class QarIInstanceBridge : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInstanceBridge)

    virtual QarIInstance_var GetBridgedInstance() = 0;
};
