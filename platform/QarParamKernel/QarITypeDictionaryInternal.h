#pragma once

#include "QarKnowledgeInterfaces.h"

class QarZebDictionaryIndexVisitor;

// The type dictionary as the method dictionary sees it.
class QarITypeDictionaryInternal : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarITypeDictionaryInternal)

    virtual HRESULT LookupType(const QarUnicodeString& name, QarIType_var& type) = 0;
    // The only way to functions that are in packages but not in the method dictionary.
    virtual HRESULT VisitIndex(QarZebDictionaryIndexVisitor& visitor) = 0;
    // How often those have changed. What was found among them holds as long as that stays the same.
    virtual int IndexChanges() const = 0;
};
