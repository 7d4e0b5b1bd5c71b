#pragma once

#include "QarIJuxUpdatePriorityClient.h"

// Base for the clients of other libraries, which are extensions of features: keeps the priority in the feature.
class QarJuxUpdatePriorityClient : public virtual QarIJuxUpdatePriorityClient
{
    QAR_CLASS(QarJuxUpdatePriorityClient, QarBaseUnknown)
  public:
    HRESULT SetPriority(int priority) override;
    HRESULT GetPriority(int& priority) override;
};
