#pragma once

#include "QarCallbackManager.h"
#include "QarIInstanceListener.h"
#include "QarIJuxReaction.h"

// Runs the action of a reaction whenever its event happens. A reaction makes a new one each time it is restored.
class QarJuxSpecificListener : public QarEventSubscriber, public virtual QarIInstanceListener
{
    QAR_CLASS(QarJuxSpecificListener, QarEventSubscriber, QarIInstanceListener)
  public:
    QarJuxSpecificListener(const QarUnicodeString& event, const QarIJuxReaction_var& reaction);
    ~QarJuxSpecificListener() override;

    // Whether the event is one of instances, to which the reaction then adds the listener. Otherwise the listener
    // subscribes to the sources itself.
    bool IsInstanceMode() const { return isInstanceMode_; }
    // Instead of the former ones.
    void SetSources(const QarListValQarBaseUnknown_var& objects);

    HRESULT OnDynamicAttributeAdded(const QarIInstance_var&, const QarUnicodeString&) override { return S_OK; }
    HRESULT OnDynamicAttributeRemoved(const QarIInstance_var&, const QarUnicodeString&) override { return S_OK; }
    HRESULT OnDynamicAttributeRenamed(const QarIInstance_var&, const QarUnicodeString&,
                                      const QarUnicodeString&) override
    {
        return S_OK;
    }
    HRESULT OnRemoved(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnAttributeChanged(const QarIInstance_var& instance, const QarUnicodeString& name,
                               const QarIValue_var& value) override;
    HRESULT OnModification(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnTypeChanged(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnOwnerChanged(const QarIInstance_var&) override { return S_OK; }
    HRESULT OnSpecificEvent(const QarIInstance_var& instance, const QarIZebSignature_var& event,
                            const QarListValQarBaseUnknown_var& arguments) override;

  private:
    const QarUnicodeString event_;
    const bool isInstanceMode_;
};
