#pragma once

#include "QarKnowledgeInterfaces.h"

// Makes the objects of a delegated type by the type's name.
class QarIDelegateInstanciation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDelegateInstanciation)

    // E_FAIL and null when there is none.
    virtual HRESULT InstanciateType(const QarBaseUnknown_var& destination, const QarUnicodeString& name,
                                    const QarUnicodeString& typeName, QarIInstance_var& instance,
                                    const QarInstanciationContextImpl* context) = 0;
};
