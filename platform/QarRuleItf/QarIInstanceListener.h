#pragma once

#include "QarKnowledgeInterfaces.h"

// Hears what happens to the instances that it was added to, but not of new values of parameters: QarIParmEvents tells
// these. Nobody reads the statuses.
class QarIInstanceListener : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInstanceListener)

    virtual HRESULT OnDynamicAttributeAdded(const QarIInstance_var& instance, const QarUnicodeString& name) = 0;
    virtual HRESULT OnDynamicAttributeRemoved(const QarIInstance_var& instance, const QarUnicodeString& name) = 0;
    virtual HRESULT OnDynamicAttributeRenamed(const QarIInstance_var& instance, const QarUnicodeString& oldName,
                                              const QarUnicodeString& newName) = 0;
    virtual HRESULT OnRemoved(const QarIInstance_var& instance) = 0;
    virtual HRESULT OnAttributeChanged(const QarIInstance_var& instance, const QarUnicodeString& name,
                                       const QarIValue_var& value) = 0;
    virtual HRESULT OnModification(const QarIInstance_var& instance) = 0;
    virtual HRESULT OnTypeChanged(const QarIInstance_var& instance) = 0;
    virtual HRESULT OnOwnerChanged(const QarIInstance_var& instance) = 0;
    virtual HRESULT OnSpecificEvent(const QarIInstance_var& instance, const QarIZebSignature_var& event,
                                    const QarListValQarBaseUnknown_var& arguments) = 0;
};
