#pragma once

#include "QarKnowledgeInterfaces.h"

// Optional on a type of the dictionary: attaches an extension of that type to the object. None by default.
class QarIInstanciation : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInstanciation)

    virtual HRESULT Instanciate(const QarIInstance_var& destination, const QarUnicodeString& typeName,
                                QarIInstance_var& instance, const QarInstanciationContextImpl& context) = 0;
};
