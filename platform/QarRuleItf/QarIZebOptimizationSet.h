#pragma once

#include "QarKnowledgeInterfaces.h"

// A set of optimisations.
class QarIZebOptimizationSet : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebOptimizationSet)

    // New list.
    virtual QarListValQarISpecObject_var* ListOptimizations() = 0;
};
