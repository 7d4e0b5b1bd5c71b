#pragma once

#include "QarKnowledgeInterfaces.h"

// Asked of the father of an output: where a copied relation goes.
class QarIRelationAggregation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIRelationAggregation)

    // May be null.
    virtual QarIParmPublisher_var GetRelationPublisher() = 0;
};
