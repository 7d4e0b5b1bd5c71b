#pragma once

#include "QarKnowledgeInterfaces.h"

// Integers stored with a feature.
class QarIProperty : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIProperty)

    // Absent is 0.
    virtual HRESULT GetProperty(const QarUnicodeString& name, int& value) const = 0;
    virtual HRESULT SetProperty(const QarUnicodeString& name, int value) = 0;
};
