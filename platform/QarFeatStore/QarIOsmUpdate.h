#pragma once

#include "QarKnowledgeInterfaces.h"

// State in the update of an output that is no feature.
class QarIOsmUpdate : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIOsmUpdate)

    virtual int IsUpToDate() = 0;
    virtual void SetNotUpToDate() = 0;
};
