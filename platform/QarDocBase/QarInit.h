#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by documents, and by containers that have something to do when their document is loaded.
class QarInit : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarInit)

    virtual void Init(int loaded) = 0;
    // A document gives its root container for "QarIContainer", with one reference.
    virtual QarBaseUnknown* GetRootContainer(const char* interfaceName) = 0;
};
