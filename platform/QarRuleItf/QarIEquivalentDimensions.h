#pragma once

#include "QarKnowledgeInterfaces.h"

QAR_INTERFACE(QarIEquivalentDimensions);

// A relation that gives several dimensions one value.
class QarIEquivalentDimensions : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIEquivalentDimensions)

    virtual HRESULT GetEqDimType(QarIZebType_var& type) = 0;
    // Length or angle. Starts with the value 0.
    virtual HRESULT SetEqDimType(const QarIZebType_var& type) = 0;
};
