#pragma once

#include "QarKnowledgeInterfaces.h"

// A generative loop.
class QarILoop : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarILoop)

    // Called once for a new loop, with 0.
    virtual void SetMode(int mode) = 0;
};
