#pragma once

#include "QarKnowledgeInterfaces.h"

// Attaches an extension of a type to an object. Optional on types.
class QarIInstanciation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInstanciation)

    virtual HRESULT Instanciate(const QarIInstance_var& destination, const QarUnicodeString& typeName,
                                QarIInstance_var& instance, const QarInstanciationContextImpl& context) = 0;
};
