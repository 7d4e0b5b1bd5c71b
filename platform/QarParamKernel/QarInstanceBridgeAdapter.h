#pragma once

#include "QarIInstance.h"
#include "QarIInstanceBridge.h"

// Base of the classes that lead from an object to the instance for which it stands. By itself there is none.
class QarInstanceBridgeAdapter : public virtual QarIInstanceBridge
{
    QAR_CLASS(QarInstanceBridgeAdapter, QarBaseUnknown)
  public:
    QarIInstance_var GetBridgedInstance() override { return NULL_var; }
};
