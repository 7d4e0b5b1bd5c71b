#pragma once

#include "QarKnowledgeInterfaces.h"

// Implemented by the reactions' listener, called by instances. All results are statuses that nobody reads. Only the
// fifth and the ninth do something in the engine.
class QarIInstanceListener : public virtual QarBaseUnknown
{
    QAR_INTERFACE_CLASS(QarIInstanceListener)

    // AdviseDynamicAttributeAdded
    virtual HRESULT OnDynamicAttributeAdded(const QarIInstance_var& instance, const QarUnicodeString& name) = 0;
    // AdviseDynamicAttributeRemoved
    virtual HRESULT OnDynamicAttributeRemoved(const QarIInstance_var& instance, const QarUnicodeString& name) = 0;
    // AdviseDynamicAttributeRenamed
    virtual HRESULT OnDynamicAttributeRenamed(const QarIInstance_var& instance, const QarUnicodeString& oldName,
                                              const QarUnicodeString& newName) = 0;
    // AdviseRemoved
    virtual HRESULT OnRemoved(const QarIInstance_var& instance) = 0;
    // AdviseAttributeChanged
    virtual HRESULT OnAttributeChanged(const QarIInstance_var& instance, const QarUnicodeString& name,
                                       const QarIValue_var& value) = 0;
    // AdviseModification
    virtual HRESULT OnModification(const QarIInstance_var& instance) = 0;
    // AdviseTypeChanged
    virtual HRESULT OnTypeChanged(const QarIInstance_var& instance) = 0;
    // nobody
    virtual HRESULT OnOwnerChanged(const QarIInstance_var& instance) = 0;
    // AdviseSpecificEvent
    virtual HRESULT OnSpecificEvent(const QarIInstance_var& instance, const QarIZebSignature_var& event,
                                    const QarListValQarBaseUnknown_var& arguments) = 0;
};
