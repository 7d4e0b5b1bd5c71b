#pragma once

#include "QarKnowledgeInterfaces.h"

// Attributes that a single object has beside those of its type. After Add the instance gives that value under the name.
class QarIDynamicAttributes : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIDynamicAttributes)

    virtual HRESULT Add(const QarUnicodeString& name, const QarIType_var& type, const QarIValue_var& value,
                        int flag) = 0;
    virtual HRESULT Remove(const QarUnicodeString& name) = 0;
    virtual HRESULT Rename(const QarUnicodeString& oldName, const QarUnicodeString& newName) = 0;
    virtual HRESULT AddTypeSupport(const QarIType_var& type) = 0;
    virtual HRESULT RemoveTypeSupport(const QarIType_var& type) = 0;
};
