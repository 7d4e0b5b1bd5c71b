#pragma once

#include "QarKnowledgeInterfaces.h"

// Implemented by features that the update computes.
class QarIBuild : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIBuild)

    // A failure leaves the feature to be updated again.
    virtual HRESULT Build() = 0;
};
