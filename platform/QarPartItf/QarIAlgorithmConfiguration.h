#pragma once

#include "QarKnowledgeInterfaces.h"
#include "QarSoftwareConfiguration.h"

QAR_INTERFACE(QarIAlgorithmConfiguration);

// Answered by features that keep a configuration. The others have none.
class QarIAlgorithmConfiguration : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAlgorithmConfiguration)

    // Brings the stored one up to date.
    virtual HRESULT UpdateConfiguration() = 0;
    // The stored one, with created 0; else a new one, with created 1, the same until it is stored. With one reference
    // for the caller.
    virtual HRESULT GetConfiguration(QarSoftwareConfiguration*& configuration, int& created) = 0;
    // Writes the new one on the feature.
    virtual HRESULT StoreConfiguration() = 0;
};
