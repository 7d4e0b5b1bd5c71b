#pragma once

#include "QarKnowledgeInterfaces.h"

// Answered by relations whose evaluations may make features.
class QarIZebRelationInternal : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIZebRelationInternal)

    virtual int HasFeaturesInside() const = 0;
    // Deletes what the last evaluation has made for itself.
    virtual void ClearIntermediates() = 0;
    virtual int HasIntermediates() = 0;
};
