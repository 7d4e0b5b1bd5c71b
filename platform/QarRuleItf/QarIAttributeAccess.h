#pragma once

#include "QarKnowledgeInterfaces.h"

// Implemented by the engine's accessors, which the platform's instance adapter makes by the late type declared with
// the attribute. One accessor may serve any number of objects. Values are parameters, null = nothing. The language
// has checked kind and read-only state before a write.
class QarIAttributeAccess : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIAttributeAccess)

    virtual QarIValue* ReadAttribute(QarIInstance* instance, const QarUnicodeString& name) = 0;
    virtual HRESULT WriteAttribute(QarIInstance* instance, const QarUnicodeString& name,
                                   const QarIValue_var& value) = 0;
};
