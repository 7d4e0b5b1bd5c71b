#pragma once

#include "QarKnowledgeInterfaces.h"

// Reads and writes attributes of objects, named by late type where the attribute is declared. One accessor may serve
// any number of objects. Values are parameters or null. The language has checked the type and the rights before a
// write.
class QarIAttributeAccess : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAttributeAccess)

    virtual QarIValue* ReadAttribute(QarIInstance* instance, const QarUnicodeString& name) = 0;
    virtual HRESULT WriteAttribute(QarIInstance* instance, const QarUnicodeString& name,
                                   const QarIValue_var& value) = 0;
};
