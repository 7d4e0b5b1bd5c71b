#pragma once

#include "QarKnowledgeInterfaces.h"

// Called by the kernel when an object of a delegated type is made by type name; the last argument is not read. 0
// with an object, else E_FAIL and null.
class QarIDelegateInstanciation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDelegateInstanciation)

    virtual HRESULT InstanciateType(const QarBaseUnknown_var& destination, const QarUnicodeString& name,
                                    const QarUnicodeString& typeName, QarIInstance_var& instance,
                                    const QarInstanciationContextImpl* context) = 0;
};
