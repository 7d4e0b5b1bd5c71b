#pragma once

#include "QarKnowledgeInterfaces.h"

// Implemented by features that have something to do once their document is loaded, or when they were just made.
class QarIParmRestore : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIParmRestore)

    virtual void Restore() = 0;
};
